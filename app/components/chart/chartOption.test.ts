/*
 * Checks the pure calculations behind the charts with plain numbers, so neither the charting
 * library nor a page is needed. The expected values follow from constants in `chartOption`, such
 * as the assumed width of 230 and the share of the height that a name takes. Changing one of those
 * can move the results here.
 */
import { expect, test } from 'vitest'
import { closeEnds, endBelowPeaks, figuresBetween, isEmptyChart, markPlace, peakRows, shortNumber } from './chartOption'

test('a chart without values is empty, and so is one with only zeros, unless its axis has an end', () => {
  const categories = ['一', '二']
  expect(isEmptyChart({ type: 'column', categories: [], series: [{ values: [] }] })).toBe(true)
  expect(isEmptyChart({ type: 'line', categories, series: [{ values: [null, null] }] })).toBe(true)
  expect(isEmptyChart({ type: 'area', categories, series: [{ values: [null, 0] }] })).toBe(true)
  expect(isEmptyChart({ type: 'area', categories, series: [{ values: [null, 0] }], max: 100 })).toBe(false)
  expect(isEmptyChart({ type: 'ring', slices: [{ name: '餐饮', value: 0, colour: '#fff' }] })).toBe(true)
  expect(isEmptyChart({ type: 'gauge', value: 0 })).toBe(false)
})

test('long numbers on a value axis are shortened', () => {
  const values = [0, 0.1 + 0.2, 9999.5, 10_000, 123_456, -20_000, 1_250_000_000]
  expect(values.map(shortNumber)).toEqual(['0', '0.3', '9999.5', '1万', '12.3万', '-2万', '12.5亿'])
})

// Values that differ, a lone 0 and an empty list give no ends, so the library picks them. For 1250
// the step is 10, because 1250 / 20 = 62.5, and the ends lie one step beyond the value.
test.each([
  [[36.5], { min: 35, max: 38 }],
  [[60, 60], { min: 59, max: 61 }],
  [[1250], { min: 1240, max: 1260 }],
  [[36.5, 36.6], {}],
  [[0], {}],
  [[], {}],
])('an axis that is fitted to %j', (values, ends) => expect(closeEnds(values)).toEqual(ends))

// In the first case 384 is the first value at least three quarters up the sorted positive ones
// whose successor, 1846.5, is more than four times as high. Four steps of 100 then cover 384.
test.each([
  ['rent and a salary among small expenses', [1846.5, 0, 38, 62, 384, 95, 41, 12_800, 60, 77], { max: 400, interval: 100 }],
  ['an even month', [40, 60, 90, 200, 0], {}],
  ['expenses that are mostly high', [10, 900, 1000, 800], {}],
  ['a single bill', [500], {}],
  ['a budget far above the expenses', [900, 1000, 1100, 5000], { max: 6000, interval: 1500 }, 5000],
])('%s: where the value axis ends', (_, values, end, mark?: number) => expect(endBelowPeaks(values, mark)).toEqual(end))

// With 31 categories on a width of 230, the peaks at 9 and 11 are centred at 69 and about 84. Each
// text is 28 wide, so they overlap and need rows of their own.
test('the values of neighbouring peaks are written above one another', () => {
  const peaks = [1, 9, 9, 11, 30].map((at) => ({ at, text: '2843' }))
  expect(peakRows(peaks, 31)).toEqual([0, 0, 1, 2, 0])
})

test.each([
  ['far below the curve', 60, [70, 69, 68, 68, 67], 1, 'top', 0],
  ['when the goal is near', 67.8, [70, 69, 68, 68, 68], 1, 'bottom', 0],
  ['when a curve crosses the middle', 69, [74, 74, 69, 60, 60], 0, 'bottom', 0],
  ['when a line continues across a gap there', 69, [70, null, null, null, 70], 1, 'bottom', 0],
  ['when the curve stays near it', 68, [68.4, 67.6, 68.5, 67.5, 68.3], 1, 'top', 1],
])('the place for the name of a mark %s', (_, value, values, end, position, away) =>
  expect(markPlace(value, [{ values }], 58, 75)).toEqual({ end, position, away }),
)

// From 67 to 74 the step is 2, because five steps of 1 wouldn't span the 7 between them. The first
// multiple inside is 68.
test.each([
  [67, 74, [68, 70, 72, 74]],
  [98, 131, [100, 110, 120, 130]],
  [0.2, 1, [0.2, 0.4, 0.6, 0.8, 1]],
])('the numbers of an axis from %d to %d', (min, max, figures) => expect(figuresBetween(min, max)).toEqual(figures))
