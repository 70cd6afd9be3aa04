import { addDays, daysBetween } from '../day'
import { average, sum } from '../decimal'
import { groupBy } from '../group'
import { type Shaped, is } from '../shape'

/* A year in 36 cycles of ten days. Goals, check-ins and summaries are only stored on the phone. */

const CYCLES = 36
export const DAYS = 10
/** A cycle with at least this percentage counts as reached. */
const BAR = 60

export const GOAL_COLOURS = '#F44336 #E91E63 #9C27B0 #673AB7 #3F51B5 #2196F3 #00BCD4 #009688 #4CAF50 #8BC34A #FF9800 #795548'.split(' ')
export const GOAL_COLOUR = '#4CAF50'

const words = is.optional(is.text(Infinity))
const inCycle = { id: is.text(), cycleIndex: is.whole(1, CYCLES), year: is.whole(1, 9999) }

export const goalShape = is.object({
  ...inCycle,
  name: is.text(Infinity),
  color: is.text(),
  description: words,
  minimalVersion: words,
  createdAt: words,
})
/** Each goal has at most one for a day. */
export const checkinShape = is.object({
  id: is.text(),
  goalId: is.text(),
  dayIndex: is.whole(1, DAYS),
  status: is.oneOf('done', 'minimal', 'skip', 'none'),
  note: words,
  updatedAt: words,
})
/** Each cycle has at most one. */
export const summaryShape = is.object({
  ...inCycle,
  satisfaction: is.optional(is.number(0, 100)),
  goodParts: words,
  improveParts: words,
  reward: words,
  note: words,
  updatedAt: words,
})
export type Goal = Shaped<typeof goalShape>
export type Checkin = Shaped<typeof checkinShape>
export type Summary = Shaped<typeof summaryShape>
export type DayStatus = Checkin['status']

export interface Cycle {
  year: number
  cycleIndex: number
}
export const isSameCycle = (one: Cycle, other: Cycle) => one.year === other.year && one.cycleIndex === other.cycleIndex
export const isYear = inCycle.year
export const isCycleIndex = inCycle.cycleIndex

export const cycleName = ({ cycleIndex }: Cycle) => `第${cycleIndex}个10天`

/** "2.20 - 3.1". */
export function cycleDates({ year, cycleIndex }: Cycle): string {
  const first = addDays(`${String(year).padStart(4, '0')}-01-01`, DAYS * (cycleIndex - 1))
  return [first, addDays(first, DAYS - 1)].map((day) => `${+day.slice(5, 7)}.${+day.slice(8)}`).join(' - ')
}

/** The cycle of a day, and the day's number in it. All days after the 360th count as the last day of the last cycle. */
export function cycleOn(day: string): Cycle & { dayIndex: number } {
  const passed = Math.min(daysBetween(`${day.slice(0, 4)}-01-01`, day), CYCLES * DAYS - 1)
  return { year: +day.slice(0, 4), cycleIndex: Math.floor(passed / DAYS) + 1, dayIndex: (passed % DAYS) + 1 }
}

export function cycleStatus({ year, cycleIndex }: Cycle, today: string): 'completed' | 'current' | 'upcoming' {
  const now = cycleOn(today)
  const ahead = year - now.year || cycleIndex - now.cycleIndex
  if (!ahead) return 'current'
  return ahead < 0 ? 'completed' : 'upcoming'
}

/** How many days of a cycle the user can check in. */
export const openDays = (cycle: Cycle, today: string) =>
  ({ completed: DAYS, current: cycleOn(today).dayIndex, upcoming: 0 })[cycleStatus(cycle, today)]

/** How much a day adds to the progress of its goal. */
const PERCENT: Record<DayStatus, number> = { done: 10, minimal: 5, skip: 0, none: 0 }

export interface TrackedGoal extends Goal {
  /** Days 1 to 10. */
  days: DayStatus[]
  progress: number
}
export interface TrackedCycle extends Cycle {
  goals: TrackedGoal[]
  progress: number
}

/**
 * The 36 cycles of a year, with their goals and their progress. The lists may contain ten years, so only the rows of the
 * requested cycles are checked. Rows that can't be read are left out.
 */
export function getAllCycles(year: number, goals: readonly Goal[], checkins: readonly Checkin[]): TrackedCycle[] {
  const ofYear = goals.filter((goal) => goal.year === year)
  const byCycle = groupBy(ofYear, ({ cycleIndex }) => cycleIndex)
  const byGoal = new Map(ofYear.map(({ id }) => [id, [] as Checkin[]]))
  // Browsers run the first ten thousand rounds of a loop slowly, but only the first few calls of a function.
  checkins.forEach((checkin) => byGoal.get(checkin.goalId)?.push(checkin))

  function track(goal: Goal): TrackedGoal {
    const days = Array<DayStatus>(DAYS).fill('none')
    for (const { dayIndex, status } of byGoal.get(goal.id)!.filter(checkinShape)) days[dayIndex - 1] = status
    return { ...goal, days, progress: sum(days.map((status) => PERCENT[status])) }
  }
  return Array.from({ length: CYCLES }, (_, i) => {
    let tracked: TrackedGoal[] | undefined
    return {
      year,
      cycleIndex: i + 1,
      get goals() {
        return (tracked ??= (byCycle.get(i + 1) ?? []).filter(goalShape).map(track))
      },
      get progress() {
        return average(this.goals.map(({ progress }) => progress))
      },
    }
  })
}

/** The check-in of a day. */
export const checkinOn = (checkins: readonly Checkin[], goalId: string, dayIndex: number) =>
  checkins.find((one) => one.goalId === goalId && one.dayIndex === dayIndex && checkinShape(one) && one.status !== 'none')

export type Level = 'high' | 'medium' | 'low' | 'empty'

export function levelOf(cycle: TrackedCycle, today: string): Level {
  if (!cycle.progress || cycleStatus(cycle, today) === 'upcoming') return 'empty'
  if (cycle.progress >= 80) return 'high'
  return cycle.progress >= BAR ? 'medium' : 'low'
}

/** The figures of a year. Cycles that haven't started only add the number of their goals. */
export function calcStats(cycles: readonly TrackedCycle[], today: string) {
  const counted = cycles.filter((cycle) => cycleStatus(cycle, today) !== 'upcoming')
  let [run, bestStreak] = [0, 0]
  let bestCycle: TrackedCycle | undefined
  for (const cycle of counted) {
    run = cycle.progress >= BAR ? run + 1 : 0
    bestStreak = Math.max(bestStreak, run)
    if (cycle.progress > (bestCycle?.progress ?? 0)) bestCycle = cycle
  }
  return {
    totalGoals: cycles.flatMap(({ goals }) => goals).length,
    completedCycles: counted.filter(({ progress }) => progress >= BAR).length,
    avgProgress: average(counted.map(({ progress }) => progress).filter(Boolean)),
    bestStreak,
    bestCycle,
  }
}
