import { addDays } from '../../day'
import { type Span, type SportLog, endAfter, logMinutes, spanMinutes, spanOf, valuesOf } from './logs'
import { type PlanItem, TARGETS } from './plans'
import { MEASURES, type Measure, type Sport, configOf } from './types'

/** A check-in as it is typed. Its start, end and duration are kept in step. */
export interface Checkin extends Span {
  id: number
  planDetailId: number
  sportId: number
  config: Partial<Record<Measure, string>>
  heat: string
  remark: string
}

export function newCheckin(startDate: string, startClock: string): Checkin {
  const start = { startDate, startClock }
  return { id: 0, planDetailId: 0, sportId: 0, ...start, ...endAfter(start, 30), config: { duration: '30' }, heat: '', remark: '' }
}

export function checkinOf(log: SportLog): Checkin {
  const { id, planDetailId, sportId, heat, remark } = log
  const [span, minutes, stored] = [spanOf(log), logMinutes(log), valuesOf(log)]
  const typed = Object.fromEntries(MEASURES.flatMap(({ key }) => (stored[key] === undefined ? [] : [[key, String(stored[key])]])))
  const config = { ...typed, duration: String(minutes) }
  return { id, planDetailId, sportId, ...span, ...endAfter(span, minutes), config, heat: String(heat || ''), remark }
}

const isAmount = (typed = '') => /^(\d+\.?\d*|\.\d+)?$/.test(typed)

/** The end follows the start and the duration. */
export function setStart(form: Checkin, start: Partial<Pick<Span, 'startDate' | 'startClock'>>) {
  const { duration } = form.config
  const minutes = duration && isAmount(duration) ? +duration : spanMinutes(form)
  Object.assign(form, start)
  Object.assign(form, endAfter(form, minutes))
}

export function setAmount(form: Checkin, key: Measure, typed: string) {
  form.config[key] = typed
  if (key === 'duration') setStart(form, {})
}

/** The duration follows the end. A clock that isn't after the start's means the next day. */
export function setEnd(form: Checkin, end: Partial<Pick<Span, 'endDate' | 'endClock'>>) {
  Object.assign(form, end)
  if (form.endDate < form.startDate) form.endDate = form.startDate
  if (end.endClock && spanMinutes(form) <= 0) form.endDate = addDays(form.startDate, 1)
  form.config.duration = String(Math.max(0, spanMinutes(form)))
}

/** Takes the item's sport and its times, which lie within one day. */
export function linkItem(form: Checkin, item: Pick<PlanItem, 'id' | 'sportId' | 'startTime' | 'endTime'>) {
  Object.assign(form, { planDetailId: item.id, sportId: item.sportId })
  if (item.startTime) setStart(form, { startClock: item.startTime.slice(0, 5) })
  if (item.endTime) setEnd(form, { endDate: form.startDate, endClock: item.endTime.slice(0, 5) })
}

/** The inputs for a sport, and for the target of the linked item. */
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
  const wrong = shown.find(({ key }) => !isAmount(form.config[key]))?.label ?? (isAmount(form.heat) ? '' : '热量')
  return wrong && `请输入正确的${wrong}`
}

export function checkinBody({ id, planDetailId, sportId, config, heat, remark, ...span }: Checkin) {
  // What was mistyped into an input that has gone since can't be put right any more.
  const amounts = Object.fromEntries(Object.entries(config).filter(([, typed]) => isAmount(typed)))
  return {
    id: id || undefined,
    planDetailId: planDetailId || null,
    sportId,
    startTime: `${span.startDate} ${span.startClock}:00`,
    endTime: `${span.endDate} ${span.endClock}:00`,
    configValue: JSON.stringify({ ...amounts, ...span }),
    heat: Number(heat),
    remark,
  }
}
