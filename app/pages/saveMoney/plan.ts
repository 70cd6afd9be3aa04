import { PLAN_COLOUR, type SavePlan, type SavePlanPeriod } from '@model/books/saveMoney'
import { shortMoney } from '@model/money'

export const planAmount = (amount: number | null | undefined) => `¥${shortMoney(amount)}`
export const colourOf = ({ color }: Pick<SavePlan, 'color'>) => color || PLAN_COLOUR
export const DELETE_QUESTION = { title: '确认删除', text: '删除后无法恢复，是否继续？', confirm: '删除' }

/** Tells the server which period is meant, and which amount the user sees there, because another device may have changed it. */
export const asShown = ({ date, days, realAmount = 0 }: SavePlanPeriod) => ({ time: date, days, seen: realAmount })
