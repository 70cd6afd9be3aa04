import { expect, test } from 'vitest'
import { type Checkin, type DayStatus, calcStats, cycleDates, cycleOn, getAllCycles, levelOf, openDays } from './tenday'

test.each([
  ['2026-01-01', 1, 1, '1.1 - 1.10'],
  ['2026-01-10', 1, 10, '1.1 - 1.10'],
  ['2026-01-11', 2, 1, '1.11 - 1.20'],
  ['2026-03-01', 6, 10, '2.20 - 3.1'],
  ['2024-02-29', 6, 10, '2.20 - 2.29'],
  ['2024-03-01', 7, 1, '3.1 - 3.10'],
  ['2026-12-17', 36, 1, '12.17 - 12.26'],
  ['2026-12-27', 36, 10, '12.17 - 12.26'],
  ['2024-12-26', 36, 10, '12.16 - 12.25'],
  ['2024-12-31', 36, 10, '12.16 - 12.25'],
])('%s is in cycle %d, day %d', (day, ...expected) => {
  const cycle = cycleOn(day)
  expect([cycle.cycleIndex, cycle.dayIndex, cycleDates(cycle)]).toEqual(expected)
})

test("past cycles and the current one up to today can be filled in, and future ones can't", () => {
  const cycles = [
    [2025, 36],
    [2026, 1],
    [2026, 2],
    [2026, 3],
    [2027, 1],
  ] as const
  expect(cycles.map(([year, cycleIndex]) => openDays({ year, cycleIndex }, '2026-01-14'))).toEqual([10, 10, 4, 0, 0])
})

const STATUS: Record<string, DayStatus> = { d: 'done', m: 'minimal', s: 'skip', n: 'none' }

test('goals and cycles are calculated from their days, and other years are separate', () => {
  const plans = [
    [2026, 1, 'ddddddmmss'],
    [2026, 1, 'n'],
    [2026, 2, 'm'],
    [2026, 2, ''],
    [2025, 1, 'dddd'],
  ] as const
  const goals = plans.map(([year, cycleIndex], i) => ({ id: `${i}`, name: '早起', color: '', year, cycleIndex }))
  const checkins = plans.flatMap(([, , days], i) =>
    [...days].map((day, n): Checkin => ({ id: '', goalId: `${i}`, dayIndex: n + 1, status: STATUS[day]! })),
  )
  // Stored rows that can't be read don't count.
  const torn = { goals: [{ ...goals[0]!, id: 'torn', name: 7 as never }], checkins: [{ ...checkins[0]!, dayIndex: 11 }] }
  const cycles = getAllCycles(2026, [...goals, ...torn.goals], [...checkins, ...torn.checkins])
  expect(cycles.slice(0, 3).map(({ progress, goals }) => [progress, ...goals.map(({ progress }) => progress)])).toEqual([
    [35, 70, 0],
    [3, 5, 0],
    [0],
  ])
  expect(calcStats(cycles, '2025-06-01')).toEqual({
    totalGoals: 4,
    completedCycles: 0,
    avgProgress: 0,
    bestStreak: 0,
    bestCycle: undefined,
  })
})

test.each([
  ['2027-01-01', 'high empty medium low medium high', 4, 68, 2],
  ['2026-02-10', 'high empty medium low medium empty', 3, 65, 1],
])('the review of a year on %s', (today, levels, completedCycles, avgProgress, bestStreak) => {
  const cycles = [80, 0, 60, 59, 60, 80].map((progress, i) => ({ year: 2026, cycleIndex: i + 1, goals: [], progress }))
  expect(cycles.map((cycle) => levelOf(cycle, today)).join(' ')).toBe(levels)
  expect(calcStats(cycles, today)).toMatchObject({ completedCycles, avgProgress, bestStreak, bestCycle: { cycleIndex: 1 } })
})
