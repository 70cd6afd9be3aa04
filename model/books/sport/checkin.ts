import { addDays } from '../../day'
import { shownAs } from '../../editable'
import type { Field } from '../../fields'
import { type Span, type SportLog, endAfter, logMinutes, spanMinutes, spanOf, sportLog, valuesOf } from './logs'
import { type PlanItem, TARGETS } from './plans'
import { MEASURES, type Measure, type Sport, configOf } from './types'

/** A check-in while it is typed, so each measure is a text. Start, end and duration follow from each other. */
export type Checkin = Span &
  Record<Measure, string> & {
    /** The item of a plan that the user has chosen for it. */
    itemId: number
    sportId: number
    heat: string
    remark: string
  }

const measures = MEASURES.map(({ key, label }) => [key, shownAs(label)])
/** The form has a text for each measure and each time. */
export const checkinRecord = {
  ...sportLog,
  fields: {
    ...sportLog.fields,
    ...(Object.fromEntries(measures) as Record<Measure, Field>),
    itemId: { ...shownAs('计划项目'), ref: 'sportPlanDetail' },
    startDate: shownAs('开始日期'),
    startClock: shownAs('开始时间'),
    endDate: shownAs('结束日期'),
    endClock: shownAs('结束时间'),
  },
  together: [['startDate', 'startClock', 'endDate', 'endClock', 'duration']],
}

const measuresWith = (textOf: (key: Measure) => string) =>
  Object.fromEntries(MEASURES.map(({ key }) => [key, textOf(key)])) as Record<Measure, string>

export function newCheckin(startDate: string, startClock: string): Checkin {
  const start = { startDate, startClock }
  return { itemId: 0, sportId: 0, ...start, ...endAfter(start, 30), ...measuresWith(() => ''), duration: '30', heat: '', remark: '' }
}

export function checkinOf(log: SportLog): Checkin {
  const { planDetailId, sportId, heat, remark } = log
  const [span, minutes, stored] = [spanOf(log), logMinutes(log), valuesOf(log)]
  return {
    itemId: planDetailId,
    sportId,
    ...span,
    ...endAfter(span, minutes),
    ...measuresWith((key) => String(stored[key] ?? '')),
    duration: String(minutes),
    heat: String(heat || ''),
    remark,
  }
}

const isAmount = (typed: string) => /^(\d+\.?\d*|\.\d+)?$/.test(typed)

/** The minutes in the duration field. Undefined while it isn't a number. */
export const minutesIn = ({ duration }: Pick<Checkin, 'duration'>) => (duration && isAmount(duration) ? +duration : undefined)

/** Adjusts the duration to the end. If the time isn't after the start, it is on the next day. */
export function endingAt(form: Span, end: Partial<Pick<Span, 'endDate' | 'endClock'>>): Pick<Checkin, 'endDate' | 'endClock' | 'duration'> {
  const span = { ...form, ...end }
  if (span.endDate < span.startDate) span.endDate = span.startDate
  if (end.endClock && spanMinutes(span) <= 0) span.endDate = addDays(span.startDate, 1)
  return { endDate: span.endDate, endClock: span.endClock, duration: String(Math.max(0, spanMinutes(span))) }
}

/**
 * The end after the start's clock was changed. If the end was entered first, it was before the start, and so was put off to the
 * next day. It comes back once it is after the start.
 */
export const endFrom = (form: Span, minutes: number, isPutOff: boolean): Partial<Checkin> =>
  isPutOff && (form.endDate > form.startDate || form.endClock > form.startClock)
    ? endingAt(form, { endDate: form.startDate, endClock: form.endClock })
    : endAfter(form, minutes)

/** The times of the plan's item, which are on the same day. */
export function timesOf({ startDate, startClock, duration }: Checkin, { startTime, endTime }: Pick<PlanItem, 'startTime' | 'endTime'>) {
  const start = { startDate, startClock: startTime.slice(0, 5) || startClock }
  const span = { ...start, ...endAfter(start, Number(duration) || 0) }
  return { duration, ...span, ...(endTime && endingAt(span, { endDate: startDate, endClock: endTime.slice(0, 5) })) }
}

/** The inputs for a sport, and the one for the target of the plan's item. */
export function measuresFor(sport?: Sport, item?: Pick<PlanItem, 'targetType'>) {
  const fields = sport ? configOf(sport).fields : ['duration']
  const target = item && TARGETS[item.targetType].key
  return MEASURES.filter(({ key }) => key === target || fields.includes(key)).map((measure) => ({
    ...measure,
    label: measure.key === target ? measure.label.replace('运动', '实际') : measure.label,
  }))
}

export function checkinComplaint(form: Checkin, shown: readonly { key: Measure; label: string }[]) {
  if (!form.sportId) return '请选择运动类型'
  if (spanMinutes(form) < 0) return '结束时间不能早于开始时间'
  const wrong = shown.find(({ key }) => !isAmount(form[key]))?.label ?? (isAmount(form.heat) ? '' : '热量')
  return wrong && `请输入正确的${wrong}`
}

export function checkinBody({ itemId, sportId, heat, remark, startDate, endDate, startClock, endClock, ...typed }: Checkin) {
  // A typing mistake in an input that isn't there any more can't be corrected, so it is left out.
  const amounts = Object.fromEntries(Object.entries(typed).filter(([, amount]) => amount && isAmount(amount)))
  return {
    planDetailId: itemId || null,
    sportId,
    startTime: `${startDate} ${startClock}:00`,
    endTime: `${endDate} ${endClock}:00`,
    configValue: JSON.stringify({ ...amounts, startDate, endDate, startClock, endClock }),
    heat: Number(heat),
    remark,
  }
}
