import { expect, test } from 'vitest'
import { changeText, compareTableRows, summaryOf } from './bodyCircumference'

const records = [
  { time: '2026-01-02', hipline: 95.3, upArm: 28 },
  { time: '2026-01-01', waistline: 80.5 },
  { time: '2025-12-31', waistline: 0 },
  { time: '2025-12-01', waistline: 81.04, hipline: 95.1, upArm: 28 },
]

test('a value is compared with the previous value of the same measure', () => {
  const rows = compareTableRows(records).map(({ time, cells }) => [time, cells.map(({ change }) => changeText(change)).join(' ')])
  expect(rows).toEqual([
    ['2026-01-02', '- - - +0.2 0 - -'],
    ['2026-01-01', '- - -0.5 - - - -'],
    ['2025-12-01', '- - - - - - -'],
  ])
})

test('the summary only includes records that have the measure', () => {
  expect(summaryOf(records, 'waistline')).toEqual({ count: 2, latest: 80.5, change: -0.5, min: 80.5, max: 81 })
  expect(summaryOf(records.slice(0, 2), 'hipline')).toEqual({ count: 1, latest: 95.3, change: 0, min: 95.3, max: 95.3 })
  expect(summaryOf(records, 'bigLeg')).toBeUndefined()
})
