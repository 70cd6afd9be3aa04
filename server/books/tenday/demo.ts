import { type Checkin, type DayStatus, GOAL_COLOURS, type Goal, type Summary, cycleOn, cycleStatus } from '../../../model/books/tenday'
import { groupBy } from '../../../model/group'
import type { PhoneDemo } from '../../demo/phone'

const GOALS = [
  ['晨跑 3 公里', '下楼走 10 分钟'],
  ['读书 30 页', '读 5 页'],
  ['23 点前睡觉', '零点前放下手机'],
  ['背 50 个单词', '复习昨天的'],
  ['自己做晚饭', '不点外卖'],
] as const
const STATUSES: DayStatus[] = ['done', 'done', 'minimal', 'done', 'done', 'skip', 'done', 'done', 'done', 'minimal', 'done']

export const phoneDemo: PhoneDemo = ({ day, days }) => {
  const goals: Goal[] = []
  const checkins: Checkin[] = []
  const summaries: Summary[] = []
  const lived = Array.from({ length: days + 1 }, (_, i) => cycleOn(day(days - i)))
  for (const [id, ownDays] of groupBy(lived, ({ year, cycleIndex }) => `${year}-${cycleIndex}`)) {
    const { year, cycleIndex } = ownDays[0]!
    const isOver = cycleStatus({ year, cycleIndex }, day(0)) === 'completed'
    for (const place of [0, 1, 2]) {
      const [goalId, turn] = [`${id}-${place}`, (cycleIndex + place) % GOALS.length]
      const [name, minimalVersion] = GOALS[turn]!
      goals.push({ id: goalId, year, cycleIndex, name, minimalVersion, color: GOAL_COLOURS[2 * turn + 1]! })
      // Today is left for the user.
      for (let dayIndex = 1; dayIndex <= ownDays.at(-1)!.dayIndex - (isOver ? 0 : 1); dayIndex++) {
        const status = (cycleIndex * dayIndex + place) % 7 ? STATUSES[checkins.length % STATUSES.length]! : 'skip'
        checkins.push({ id: `${goalId}-${dayIndex}`, goalId, dayIndex, status })
      }
    }
    const words = { goodParts: '状态不好的日子也做了最小版本。', improveParts: '周末容易松懈，提前排好时间。', reward: '看一场电影' }
    if (isOver) summaries.push({ id, year, cycleIndex, satisfaction: 60 + 10 * (cycleIndex % 4), ...words })
  }
  return { goals, checkins, summaries }
}
