import { DAY_MINUTES, daysBetween } from '../../day'
import { round } from '../../decimal'
import { durationText } from '../../duration'
import type { Period } from '../../period'
import type { TimeCount } from './time'

/** "2h5'" */
export const minutesText = (minutes: number) => durationText(minutes * 60, 'primes')

const REST = { name: '未记录', icon: 7 }
const isRest = (name: string) => name === REST.name || name === '其他时间'

/** How the time of a period is divided among the activities and the unrecorded rest. The largest share comes first. */
export function sharesOf({ detail, recorded }: Pick<TimeCount, 'detail' | 'recorded'>, { queryType, from, to }: Period) {
  const days = daysBetween(from, to) + 1
  const total = days * DAY_MINUTES
  const counted = Object.entries(detail).map(([name, { type, duration }]) => ({
    name,
    value: duration,
    icon: (JSON.parse(type) as { icon: number | string }).icon,
  }))
  const unrecorded = total - recorded
  const items = [...counted, { ...REST, value: unrecorded }]
    .sort((a, b) => b.value - a.value)
    .map((item) => ({ ...item, isFree: isRest(item.name), share: Math.min(100, (100 * item.value) / total) }))

  const activities = items.filter(({ isFree }) => !isFree)
  const completeness = round((100 * recorded) / total)
  const rangeName = '日周月'[queryType]!
  const findings = [
    `${rangeName}统计已记录 ${minutesText(recorded)}`,
    `完整度 ${completeness}%`,
    activities[0] && `${activities[0].name}占比最高`,
    unrecorded && `未记录 ${minutesText(unrecorded)}`,
  ]
  return {
    items,
    activities,
    recorded,
    unrecorded,
    completeness,
    rangeName,
    rangeLabel: queryType ? `共 ${days}天` : '共 24h',
    insight: recorded ? `${findings.filter(Boolean).join('，')}。` : '当前范围还没有记录，先从一条时间记录开始。',
  }
}
