import { expect, test } from 'vitest'
import { completionRate, daysLeft, dueRule, ruleText } from './studyPlan'

test.each([
  ['08:00:00', '09:30:00', 45, 50],
  ['08:00', '08:08', 1, 13],
  ['08:00', '08:30', 45, 100],
  ['', '', 10, 0],
])('a task from %s to %s with %i minutes is %i percent done', (startTime, endTime, minutes, rate) =>
  expect(completionRate({ startTime, endTime }, minutes)).toBe(rate),
)

test('the days left stay within the plan', () =>
  expect([-3, 10, 35].map((current) => daysLeft({ total: 30, current }))).toEqual([30, 20, 0]))

test('week days are numbered from Sunday', () => expect(ruleText({ repeatType: 2, repeatTime: '2,4,1' })).toBe('每周 (周一、周三、周日)'))

test('intervals and reviews of a task made ahead count from the first day of its plan', () => {
  const plan = { startTime: '2026-12-30', endTime: '2027-03-01' }
  const days = ['2026-12-28', '2026-12-30', '2027-01-02', '2027-01-29', '2027-01-30']
  const due = (repeatType: number) => days.filter(dueRule({ repeatType, repeatTime: '3', createTime: '2026-12-28 10:00:00' }, plan))
  expect(due(4)).toEqual(['2026-12-30', '2027-01-02', '2027-01-29'])
  expect(due(5)).toEqual(['2026-12-30', '2027-01-29'])
})
