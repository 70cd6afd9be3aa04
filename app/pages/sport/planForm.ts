import { DAILY, MONTHLY, type PlanItem, WEEKLY, type WholePlan, daysOf, sportPlan } from '@model/books/sport/plans'
import { WEEK_CHARS, addMonthsToDay, weekday } from '@model/day'
import { shownAs } from '@model/editable'
import { type Field, wordless, worded } from '@model/fields'
import { numbered } from '@/shell/pickers'

export const WEEK_CHOICES = numbered(WEEK_CHARS)
export const REPEAT_NAMES = ['每日', '每周', '每月']

/** An item as the user types it. A new one has no id. */
interface ItemForm extends Pick<PlanItem, 'id' | 'sportId' | 'startTime' | 'endTime'> {
  targetType: number
  targetValue: string
}
export const newItem = (sportId = 0): ItemForm => ({
  id: 0,
  sportId,
  startTime: '08:00',
  endTime: '08:30',
  targetType: 0,
  targetValue: '',
})

export const planFormOf = (plan: WholePlan) => ({
  name: plan.name,
  startDate: plan.startDate,
  endDate: plan.endDate,
  repeatType: plan.repeatType,
  repeatDays: plan.repeatType === WEEKLY ? daysOf(plan) : [],
  monthDay: String((plan.repeatType === MONTHLY && daysOf(plan)[0]) || +plan.startDate.slice(8) || ''),
  remark: plan.remark,
  planDetailList: plan.planDetailList.map(({ id, sportId, startTime, endTime, targetType, targetValue }): ItemForm => ({
    id,
    sportId,
    startTime: startTime.slice(0, 5) || '08:00',
    endTime: endTime.slice(0, 5) || '08:30',
    targetType,
    targetValue: String(targetValue ?? ''),
  })),
})
export type PlanForm = ReturnType<typeof planFormOf>

export const newPlan = (day: string, firstSport?: number): PlanForm => ({
  name: '',
  startDate: day,
  endDate: addMonthsToDay(day, 1),
  repeatType: DAILY,
  repeatDays: [weekday(day)],
  monthDay: String(+day.slice(8)),
  remark: '',
  planDetailList: [newItem(firstSport)],
})

/** Items without the ids that the server gives them, so that a saved list is still the same as the one that was typed. */
const items: Field<ItemForm[]> = {
  column: 'TEXT',
  label: '运动项目',
  empty: '[]',
  read: (value) =>
    JSON.stringify(
      (value as ItemForm[]).map(({ sportId, startTime, endTime, targetType, targetValue }) => [
        sportId,
        startTime.slice(0, 5),
        endTime.slice(0, 5),
        targetType,
        String(targetValue ?? ''),
      ]),
    ),
  show: () => [],
}
const dayNames = (days: unknown) => (days as number[]).map((day) => `周${WEEK_CHARS[day]}`).join('、')
/** A plan is edited together with its items, and with its days by week or month. */
export const planRecord = {
  ...sportPlan,
  fields: {
    ...sportPlan.fields,
    repeatType: worded(sportPlan.fields.repeatType, REPEAT_NAMES),
    repeatDays: shownAs('重复星期', dayNames),
    monthDay: shownAs('每月日期'),
    planDetailList: wordless(items),
  },
}

/** The plan in the form that the server needs. */
export const writtenPlan = ({ name, repeatType, repeatDays, monthDay, planDetailList }: PlanForm) => ({
  name: name.trim(),
  repeatTime: ['', repeatDays.toSorted().join(), String(+monthDay)][repeatType]!,
  planDetailList: planDetailList.filter(({ sportId }) => sportId),
})

export function complaintsOf(form: PlanForm) {
  const { planDetailList: items } = writtenPlan(form)
  return [
    !form.name.trim() && '请输入计划名称',
    form.endDate && form.endDate < form.startDate && '结束日期不能早于开始日期',
    !items.length && '请至少添加一个运动项目',
    form.repeatType === WEEKLY && !form.repeatDays.length && '请至少选择一个重复星期',
    form.repeatType === MONTHLY && !/^(0?[1-9]|[12]\d|3[01])$/.test(form.monthDay) && '每月日期应为1至31日',
    items.some(({ startTime, endTime, targetValue }) => endTime <= startTime || !(+targetValue > 0)) && '请检查项目时间和目标值',
  ]
}
