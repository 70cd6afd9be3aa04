import { expect, test } from 'vitest'
import { periodAround } from '@model/period'
import { habitDot, matterResult, moodCounts, reviewDays, targetPercent, weightFigures, weightSeries } from './reviewFigures'

test('a week across New Year shows both years', () => {
  expect(['2026-01-01', '2026-01-05'].map((day) => reviewDays(periodAround(1, day)))).toEqual([
    '2025年12月29日 - 2026年1月4日',
    '2026年1月5日 - 1月11日',
  ])
})

test("a face that was removed from the catalogue isn't counted", () => {
  const moods = [2, 9, 2, 1].map((selectedEmoji) => ({ selectedEmoji }))
  expect(moodCounts(moods, [{ id: 2 }, { id: 3 }, { id: 1 }])).toEqual([2, 0, 1])
})

test.each([
  [7, 5, 100],
  [3, 0, 100],
  [0, 0, 0],
  [2, 3, 67],
])('%d of a target of %d is %d percent', (progress, num, percent) => expect(targetPercent({ progress, num })).toBe(percent))

test.each([
  [2, 1, 1, { state: 'skip', percent: 0 }],
  [0, 2, 3, { state: 'part', percent: 66, count: 2 }],
  [1, 4, 3, { state: 'done', percent: 100, count: 4 }],
  [1, 1, 0, { state: 'done', percent: 100 }],
  [0, 0, 3, { state: 'undone', percent: 0 }],
] as const)('a habit day of status %d with %d of %d check-ins', (status, dayNum, result, dot) =>
  expect(habitDot({ status, dayNum, result })).toEqual(dot),
)

test.each([
  [1, {}, undefined],
  [0, { a: 0, b: 0, c: 0 }, '0/3'],
  [0, { a: 1, b: 0 }, '1/2'],
  [0, { a: 1, b: 1 }, true],
  [1, { a: 1, b: 0 }, true],
] as const)('a matter with isComplete %d and the days %o', (isComplete, log, result) =>
  expect(matterResult({ matter: { isComplete }, log })).toBe(result),
)

test("weights: missing values leave gaps and aren't included in the figures", () => {
  const series = weightSeries([
    { time: '2026-03-01', weight: null, weight1: 60 },
    { time: '2026-03-02', weight: 0, weight1: null },
    { time: '2026-03-03', weight: 0, weight1: 66.15 },
    { time: '2026-03-04', weight: null, weight1: 62.8 },
  ])
  expect(series).toEqual({ days: ['2026-03-01', '2026-03-03', '2026-03-04'], morning: [null, null, null], evening: [60, 66.2, 62.8] })
  expect([series.morning, series.evening].map(weightFigures)).toEqual([undefined, ['66.2', '60', '63.0']])
})
