import { type DayEntry, type Member, unitOf } from '@model/books/weight'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'

interface Shown {
  user: WidgetUser | undefined
  date: string
  member: Member
  /** The days of the month and of the trend, with the oldest first. */
  days: readonly DayEntry[]
  trend: readonly DayEntry[]
}

const recordOf = ({ id, time, weight, weight1 }: DayEntry) => ({ id, time, weight, weight1 })

/** The weight of a member as the home-screen widget shows it. */
function weightSnapshot({ date, member, days, trend }: Shown) {
  const today = days.find(({ time }) => time === date)
  return {
    date,
    unit: unitOf(member),
    personId: member.id,
    targetWeight: member.targetWeight ?? 0,
    height: member.height ?? 0,
    todayWeight: today?.weight ?? 0,
    todayWeight1: today?.weight1 ?? 0,
    records: days.map(recordOf).reverse(),
    trendRecords: trend.map(recordOf),
  }
}

export const weightWidget = widgetFeed('WeightWidget', 'syncWeightData', weightSnapshot, { userOf: ({ user }) => user })
