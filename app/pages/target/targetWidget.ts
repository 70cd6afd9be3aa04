import type { Target } from '@model/books/target'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'
import { colourOf } from './look'

/** The current targets as the home-screen widget shows them. */
const targetSnapshot = (targets: readonly Target[], date: string, _user: WidgetUser | undefined) => ({
  date,
  items: targets.map(({ id, name, iconUrl, remark, progress, num, step, startDate, endTime, createTime }) => ({
    id,
    name,
    iconUrl,
    color: colourOf({ remark }),
    progress,
    total: num,
    step,
    startDate,
    endTime,
    createTime,
  })),
})

export const targetWidget = widgetFeed('TargetWidget', 'syncTargetData', targetSnapshot, { userOf: (_targets, _date, user) => user })
