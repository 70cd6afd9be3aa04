import { expect, test } from 'vitest'
import { daysFrom } from '../day'
import { type Habit, type HabitLog, type LogsByMonth, habitDay, habitYear, isHabitDue, savedToday } from './habit'

const daily: Omit<Habit['versions'][number], 'from'> = { repeatType: 0, repeatTime: '1,2,3,4,5,6,0', repeatNum: 1, status: 0 }

test.each([
  [0, '1,3,0', ['02-26', '02-28', '03-03', '03-04', '03-06']],
  [1, '3', ['02-26', '02-29', '03-03', '03-06']],
  [3, '1,25,29,31', ['02-29', '03-01']],
] as const)('rule %i with %s, begun on Monday 26 February 2024', (repeatType, repeatTime, due) => {
  const habit = savedToday({ ...daily, repeatType, repeatTime }, '2024-02-26')
  const days = daysFrom('2024-02-20', 16).filter((day) => isHabitDue(habit, day))
  expect(days.map((day) => day.slice(5))).toEqual(due)
})

/**
 * The habit begins on Monday 26 February 2024, and is saved again on later days. The result shows the two weeks of the review. In
 * the first week there is one check-in a day.
 */
test.each([
  ['a raised goal leaves what was reached', [['03-04', { repeatNum: 2 }]], '1111111 0000000'],
  [
    'from Mondays to daily',
    [
      ['02-26', { repeatTime: '1' }],
      ['03-06', { repeatTime: '1,2,3,4,5,6,0' }],
    ],
    '1111111 0200000',
  ],
  ['an interval counts from the day on which it was set', [['03-05', { repeatType: 1, repeatTime: '3' }]], '1111111 0022022'],
  [
    'nothing is missed in the archive',
    [
      ['03-05', { status: 1 }],
      ['03-09', { status: 0 }],
    ],
    '1111111 0222200',
  ],
  [
    'archived by mistake',
    [
      ['03-05', { status: 1 }],
      ['03-05', { status: 0 }],
    ],
    '1111111 0000000',
  ],
  [
    'an interval keeps its step through the archive',
    [
      ['02-26', { repeatType: 1, repeatTime: '4' }],
      ['03-05', { status: 1 }],
      ['03-07', { status: 0 }],
    ],
    '1111111 2222202',
  ],
] as const)('%s', (_, saves, fortnight) => {
  let habit = savedToday(daily, '2024-02-26')
  for (const [day, values] of saves) habit = savedToday({ ...habit, ...values }, `2024-${day}`)
  const states = daysFrom('2024-02-26', 14).map((day, i) => habitDay(habit, day, i < 7 ? 1 : 0).status)
  expect(`${states.slice(0, 7).join('')} ${states.slice(7).join('')}`).toBe(fortnight)
})

test.each([
  ['continues across the end of a month', '2025', { '01-30': 3, '01-31': 3, '02-01': 4, '02-02': 3, '02-04': 3 }, [5, 4, '1.4']],
  ['continues across a leap day', '2024', { '02-28': 3, '02-29': 3, '03-01': 3 }, [3, 3, '0.8']],
  ['is ended by a leap day that misses the goal', '2024', { '02-28': 3, '02-29': 2, '03-01': 3 }, [2, 1, '0.5']],
  ['continues where there is no leap day', '2100', { '02-28': 3, '03-01': 3 }, [2, 2, '0.5']],
  ['of nothing', '2030', {}, [0, 0, '0.0']],
])('a streak %s', (_, year, counts, figures) => {
  const logs: LogsByMonth = {}
  for (const [date, count] of Object.entries(counts)) (logs[+date.slice(0, 2)] ??= {})[`${year}-${date}`] = Array<HabitLog>(count)
  const { reached, longestRun, rate } = habitYear(year, logs, savedToday({ ...daily, repeatNum: 3 }, '2024-01-01'))
  expect([reached, longestRun, rate]).toEqual(figures)
})
