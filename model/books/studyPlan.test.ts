import { expect, test } from 'vitest'
import { completionRate, daysLeft, dueDays, ruleText } from './studyPlan'

test.each([
  ['08:00:00', '09:30:00', 45, 50],
  ['08:00', '08:08', 1, 13],
  ['08:00', '08:30', 45, 100],
  ['', '', 10, 0],
])('a task from %s to %s with %i minutes is %i percent done', (startTime, endTime, minutes, rate) =>
  expect(completionRate({ startTime, endTime }, minutes)).toBe(rate),
)

test('the remaining days are always within the plan', () =>
  expect([-3, 10, 35].map((current) => daysLeft({ total: 30, current }))).toEqual([30, 20, 0]))

test('weekdays are numbered from Sunday', () => expect(ruleText({ repeatType: 2, repeatTime: '2,4,1' })).toBe('每周 (周一、周三、周日)'))

/** The days of a task in a plan from 1 to 20 May. Each rule comes with the day on which it was set. */
test.each([
  ['made ahead, an interval counts from the first day of the plan', [['04-28', 4, '7']], '01 08 15'],
  ['and so do reviews', [['04-28', 5, '']], '01 02 03 05 08 16'],
  [
    'an interval counts from the day on which it was set',
    [
      ['05-01', 1, ''],
      ['05-04', 4, '7'],
    ],
    '01 02 03 04 11 18',
  ],
  [
    'and so do reviews',
    [
      ['05-01', 1, ''],
      ['05-04', 5, ''],
    ],
    '01 02 03 04 05 06 08 11 19',
  ],
  [
    'from daily to weekly, its past stays',
    [
      ['05-01', 1, ''],
      ['05-04', 2, '2'],
    ],
    '01 02 03 04 11 18',
  ],
  [
    'a one-off leaves the day from which it is moved',
    [
      ['05-01', 0, '2026-05-03'],
      ['05-04', 0, '2026-05-10'],
    ],
    '10',
  ],
  [
    'also to a day that has gone by',
    [
      ['05-04', 0, '2026-05-10'],
      ['05-05', 0, '2026-05-02'],
    ],
    '02',
  ],
  ['and beside its plan', [['05-01', 0, '2026-05-25']], '25'],
  [
    'from daily to once',
    [
      ['05-01', 1, ''],
      ['05-03', 0, '2026-05-10'],
    ],
    '01 02 10',
  ],
  [
    'from once to daily',
    [
      ['05-01', 0, '2026-05-02'],
      ['05-18', 1, ''],
    ],
    '02 18 19 20',
  ],
] as const)('%s', (_, rules, due) => {
  const versions = rules.map(([from, repeatType, repeatTime]) => ({
    from: `2026-${from}`,
    repeatType,
    repeatTime,
    startTime: '',
    endTime: '',
  }))
  const days = dueDays({ versions }, { startTime: '2026-05-01', endTime: '2026-05-20' })
  expect(days.map((day) => day.slice(8)).join(' ')).toBe(due)
})
