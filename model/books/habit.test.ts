import { expect, test } from 'vitest'
import { daysFrom } from '../day'
import { type HabitLog, type LogsByMonth, habitYear, isHabitDue } from './habit'

test.each([
  [0, '1,3,0', ['02-26', '02-28', '03-03', '03-04', '03-06']],
  [1, '3', ['02-26', '02-29', '03-03', '03-06']],
  [3, '1,25,29,31', ['02-29', '03-01']],
] as const)('rule %i with %s, begun late on Monday 26 February 2024', (repeatType, repeatTime, due) => {
  const habit = { repeatType, repeatTime, createTime: '2024-02-26 23:50:00' }
  const days = daysFrom('2024-02-20', 16).filter((day) => isHabitDue(habit, day))
  expect(days.map((day) => day.slice(5))).toEqual(due)
})

test.each([
  ['over the end of a month', '2025', { '01-30': 3, '01-31': 3, '02-01': 4, '02-02': 3, '02-04': 3 }, [5, 4, '1.4']],
  ['through a leap day', '2024', { '02-28': 3, '02-29': 3, '03-01': 3 }, [3, 3, '0.8']],
  ['ended by a leap day that falls short', '2024', { '02-28': 3, '02-29': 2, '03-01': 3 }, [2, 1, '0.5']],
  ['where there is no leap day', '2100', { '02-28': 3, '03-01': 3 }, [2, 2, '0.5']],
  ['of nothing', '2030', {}, [0, 0, '0.0']],
])('a run %s', (_, year, counts, figures) => {
  const logs: LogsByMonth = {}
  for (const [date, count] of Object.entries(counts)) (logs[+date.slice(0, 2)] ??= {})[`${year}-${date}`] = Array<HabitLog>(count)
  const { reached, longestRun, rate } = habitYear(year, logs, 3)
  expect([reached, longestRun, rate]).toEqual(figures)
})
