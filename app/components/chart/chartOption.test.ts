import { expect, test } from 'vitest'
import { closeEnds, isEmptyChart, shortNumber } from './chartOption'

test('an empty chart draws nothing; a zero is a value, a gap is none', () => {
  const categories = ['一', '二']
  expect(isEmptyChart({ type: 'column', categories: [], series: [{ values: [] }] })).toBe(true)
  expect(isEmptyChart({ type: 'line', categories, series: [{ values: [null, null] }] })).toBe(true)
  expect(isEmptyChart({ type: 'area', categories, series: [{ values: [null, 0] }] })).toBe(false)
  expect(isEmptyChart({ type: 'ring', slices: [{ name: '餐饮', value: 0, colour: '#fff' }] })).toBe(true)
  expect(isEmptyChart({ type: 'gauge', value: 0 })).toBe(false)
})

test('long figures of a value axis are written short', () => {
  const values = [0, 0.1 + 0.2, 9999.5, 10_000, 123_456, -20_000, 1_250_000_000]
  expect(values.map(shortNumber)).toEqual(['0', '0.3', '9999.5', '1万', '12.3万', '-2万', '12.5亿'])
})

test.each([
  [[36.5], { min: 35, max: 38 }],
  [[60, 60], { min: 59, max: 61 }],
  [[1250], { min: 1240, max: 1260 }],
  [[36.5, 36.6], {}],
  [[0], {}],
  [[], {}],
])('an axis that is fitted to %j', (values, ends) => expect(closeEnds(values)).toEqual(ends))
