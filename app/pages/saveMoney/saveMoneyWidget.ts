import type { SavePlans } from '@model/books/saveMoney'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'
import { colourOf } from './plan'

const saveMoneySnapshot = ({ allTarget, allTotal, allTotalRate, list }: SavePlans & { user?: WidgetUser }) => ({
  allTarget,
  allTotal,
  allTotalRate,
  plans: list.map(({ id, name, icon, color, targetAmount, haveAmount, startDate, endDate, planType }) => ({
    id,
    name,
    icon,
    color: colourOf({ color }),
    targetAmount,
    haveAmount,
    startDate,
    endDate,
    planType,
  })),
})

export const saveMoneyWidget = widgetFeed('SaveMoneyWidget', 'syncSaveMoneyData', saveMoneySnapshot, { userOf: ({ user }) => user })
