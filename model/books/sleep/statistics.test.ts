import { expect, test } from 'vitest'
import { DEFAULT_GOAL, settledGoal } from './goal'
import { spanOf } from './sleep'
import { readMoment } from '../../day'
import {
  ALL,
  barScale,
  bedtimeHabit,
  buildDailySleepData,
  buildNightlySleepData,
  buildReviewTips,
  calculateStats,
  inRange,
  withMainSleep,
} from './statistics'

const slept = (start: string, minutes: number, score = 3) => ({
  ...spanOf(+readMoment(start), +readMoment(start) + minutes * 60_000),
  time: start.slice(0, 10),
  duration: minutes * 60,
  score,
})
const daysOf = (records: ReturnType<typeof slept>[]) => buildDailySleepData(records, DEFAULT_GOAL)

test.each<[string, Record<string, number>, [status: string, main: number, naps: number, total: number]]>([
  ['just on time and long enough', { '23:30': 450 }, ['good', 450, 0, 450]],
  ['a minute short', { '23:30': 449 }, ['normal', 449, 0, 449]],
  ['at the latest time', { '00:30': 390 }, ['normal', 390, 0, 390]],
  ['after it', { '00:45': 420 }, ['poor', 420, 0, 420]],
  ['early, but too short', { '21:00': 389 }, ['poor', 389, 0, 389]],
  ['only a nap', { '14:00': 120 }, ['none', 0, 120, 120]],
  ['only a nap of three hours', { '11:00': 180 }, ['poor', 180, 0, 180]],
  ['the same with a shorter night', { '11:00': 180, '23:00': 100 }, ['poor', 100, 180, 280]],
  ['too long for a nap', { '14:00': 181, '23:00': 100 }, ['poor', 181, 0, 281]],
  ['too early and too late for a nap', { '10:59': 30, '18:00': 30, '22:00': 480 }, ['good', 480, 0, 540]],
  ['two nights on one date', { '00:40': 360, '23:00': 420 }, ['normal', 420, 0, 780]],
])('a day: %s', (_, sleeps, expected) => {
  const days = daysOf(Object.entries(sleeps).map(([clock, minutes]) => slept(`2026-01-20 ${clock}`, minutes)))
  expect(days.map((day) => [day.status, day.mainDuration / 60, day.napDuration / 60, day.totalDuration / 60])).toEqual([expected])
})

test('overlapping records are counted once, whichever was entered first', () => {
  const records = [
    slept('2026-01-19 23:00', 480, 5),
    slept('2026-01-19 23:00', 480, 5),
    slept('2026-01-20 00:30', 420, 2),
    slept('2026-01-20 13:00', 30),
    slept('2026-01-20 13:10', 10),
    slept('2026-01-20 13:30', 20),
  ]
  for (const order of [records, records.toReversed()])
    expect(daysOf(order)).toMatchObject([
      { dateKey: '2026-01-19', mainDuration: 510 * 60, totalDuration: 510 * 60, avgScore: 5 },
      { dateKey: '2026-01-20', mainDuration: 0, napCount: 2, napDuration: 50 * 60 },
    ])
})

test.each<[string, [start: string, hours: number][], days: number, debt: number]>([
  [
    'in turn',
    [
      ['01 23:30', 7],
      ['03 00:30', 7],
      ['03 23:30', 7],
      ['05 00:30', 7],
      ['05 23:30', 7],
      ['07 00:30', 7],
      ['07 23:30', 7],
    ],
    7,
    3.5,
  ],
  [
    'always after midnight, except once, with naps',
    [
      ['02 00:30', 7.5],
      ['03 00:30', 7.5],
      ['03 13:00', 1],
      ['03 23:30', 7.5],
    ],
    3,
    0,
  ],
  [
    'after midnight, with a nap on some evenings',
    [
      ['02 00:30', 7.5],
      ['02 20:00', 1],
      ['03 00:30', 7.5],
    ],
    2,
    0,
  ],
  [
    'a night in two parts',
    [
      ['01 22:00', 3.5],
      ['02 03:00', 3.5],
      ['02 23:30', 7.5],
    ],
    2,
    4,
  ],
])('nights that begin around midnight (%s) each have their own day', (_, sleeps, sleepDays, sleepDebtHours) => {
  const records = sleeps.map(([start, hours]) => slept(`2026-03-${start}`, hours * 60))
  expect(calculateStats(buildNightlySleepData(records, DEFAULT_GOAL), DEFAULT_GOAL)).toMatchObject({ sleepDays, sleepDebtHours })
})

test('a fortnight over a leap day, counted by hand', () => {
  const records = [
    slept('2028-02-22 23:00', 480, 5), // good
    slept('2028-02-23 23:30', 450, 4), // good
    slept('2028-02-24 13:00', 30, 2),
    slept('2028-02-24 23:45', 420, 4), // 30 minutes too short
    slept('2028-02-25 14:00', 90), // no main sleep
    slept('2028-02-26 00:15', 405), // 45 minutes too short
    slept('2028-02-27 01:30', 330, 1), // poor, 120 minutes too short
    slept('2028-02-28 00:00', 480, 4),
    slept('2028-02-29 00:30', 300, 2), // only counts in the total
    slept('2028-02-29 22:30', 540, 4), // good
    slept('2028-03-01 23:00', 360, 2), // poor, 90 minutes too short
    slept('2028-03-02 12:30', 60),
    slept('2028-03-02 23:15', 465, 5), // good
    slept('2028-03-03 23:00', 450, 4), // good
    slept('2028-03-04 22:45', 495, 5), // good
    slept('2028-03-05 23:30', 435), // 15 minutes too short
    slept('2028-03-06 23:00', 480, 4), // good
    { ...slept('2028-03-06 09:00', 60), endTime: '2028-03-06 08:00' },
  ].reverse()
  const days = daysOf(records)
  expect(calculateStats(days, DEFAULT_GOAL)).toEqual({
    sleepDays: 14,
    avgSleepHours: expect.closeTo(5790 / 13 / 60),
    totalAvgSleepHours: expect.closeTo(6180 / 13 / 60),
    napCount: 3,
    napDurationHours: 3,
    sleepDebtHours: 5,
    targetRate: 54,
    avgSleepQuality: '一般',
  })
  // The bedtimes differ from 23:00 by 0, 30, 45, 75, 150, 60 and -30, 0, 15, 0, -15, 30, 0 minutes.
  expect(buildReviewTips(days, DEFAULT_GOAL)).toEqual([
    '有 2 天明显晚睡或睡眠不足，月历里红色日期可以重点复盘。',
    '记录到午睡 3 次，平均 1.0 小时，若夜间入睡变晚可适当缩短午睡。',
    '最近入睡时间比前段早了1小时。',
  ])
  expect(bedtimeHabit(withMainSleep(days))).toEqual({ average: '23:28', latest: '01:30', regularity: '波动' })
  expect(inRange(records, 7, '2028-03-06').at(-1)!.time).toBe('2028-02-28')
  expect(inRange(records, ALL, '2038-03-06')).toHaveLength(18)
})

test.each<[string[], number, string[]]>([
  [[], 0, []],
  [['14:00'], 60, ['当前范围还没有可用于分析的主睡眠记录。']],
  [['23:00'], 450, ['主睡眠平均 7.5 小时，整体达到了目标时长。']],
  [['23:00'], 375, ['主睡眠平均 6.3 小时，低于偏短边界，建议优先补足夜间主睡眠。', expect.stringContaining('有 1 天')]],
  [['23:00', '23:00', '23:00', '23:15', '23:15', '23:15'], 420, ['当前范围作息比较稳定，可以继续保持。']],
  [['23:00', '23:00', '23:00', '00:05', '00:05', '00:05'], 420, ['最近入睡时间比前段晚了1小时5分钟。']],
])('the review of %j, %i minutes each', (clocks, minutes, tips) => {
  const nights = clocks.map((clock, i) => slept(`2026-01-${10 + i + Number(clock < '12:00')} ${clock}`, minutes))
  expect(buildReviewTips(daysOf(nights), DEFAULT_GOAL)).toEqual(tips)
})

test.each([
  [5, 8, [2, 4, 6, 8]],
  [7.5, 9, [3, 6, 9]],
  [10, 12, [3, 6, 9, 12]],
  [12, 16, [4, 8, 12, 16]],
])('if the longest bar has %d hours, the scale ends at %i', (hours, ceiling, lines) => expect(barScale(hours)).toEqual({ ceiling, lines }))

test.each([
  [{ targetHours: '0', shortHours: '七' }, DEFAULT_GOAL],
  [{ targetHours: '0.5' }, { targetHours: 1, shortHours: 1 }],
  [
    { targetHours: '8', shortHours: '9' },
    { targetHours: 8, shortHours: 8 },
  ],
  [{ targetHours: '1e999' }, { targetHours: 7.5 }],
  [{ slightLateTime: '23:00' }, { slightLateTime: '23:30' }],
  [{ targetSleepTime: '01:00' }, { slightLateTime: '01:00' }],
])('the goal form %j', (typed, goal) => {
  expect(settledGoal({ targetSleepTime: '23:30', slightLateTime: '00:30', targetHours: '', shortHours: '', ...typed })).toMatchObject(goal)
})
