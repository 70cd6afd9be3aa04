import { expect, test } from 'vitest'
import { CHART_AGES, ageLabelOf, ageOn, aged, generateStandardData, measuredValues } from './growth'

test.each([
  ['2025-03-10', '2022-01-01', '3岁2月'],
  ['2029-01-01', '2022-01-01', '7岁0月'],
  ['2021-12-31', '2022-01-01', '0岁0月'],
  ['2025-06-14', '2021-06-15', '3岁11月'],
  ['2025-06-15', '2021-06-15', '4岁0月'],
])('on %s a child born on %s is %s', (date, birth, label) => expect(ageLabelOf(ageOn(date, birth))).toBe(label))

test.each([
  ['height', 36, [88.5, 95.6, 102.6]],
  ['height', 42, [91.75, 99.3, 106.8]],
  ['weight', 75, [16.225, 20.875, 27.85]],
  ['weight', 84, [17.5, 22.6, 30.4]],
  ['headCircumference', 60, [47.6, 50.3, 53.1]],
  ['headCircumference', 61, [null, null, null]],
] as const)('the reference range of %s at %s months', (measure, age, band) => {
  const percentiles = ['P3', 'P50', 'P97'] as const
  expect(percentiles.map((percentile) => generateStandardData(measure, percentile)[CHART_AGES.indexOf(age)])).toEqual(band)
})

test('a month shows its latest value, and for the same date the one that was added last', () => {
  const measurings = [
    ['2025-03-20', 96, null],
    ['2025-03-20', 97, null],
    ['2025-03-25', null, 15],
    ['2025-03-10', 95, 14],
    ['2024-12-31', 94, 13],
  ] as const
  const records = aged(
    measurings.map(([date, height, weight], id) => ({ id, date, height, weight, headCircumference: null })),
    '2022-01-01',
  )
  const drawn = (measure: 'height' | 'weight') =>
    measuredValues(records, measure).flatMap((value, i) => (value ? [CHART_AGES[i], value] : []))
  expect([drawn('height'), drawn('weight')]).toEqual([
    [38, 97],
    [38, 15],
  ])
})
