import { expect, test } from 'vitest'
import { entriesOf, extremesOf, gradeComplaint, levelOf, meanOf, subjectsOf, totalOf } from './grade'

const rows = (...grades: string[]) => grades.map((grade, id) => ({ id, name: `科${id}`, grade }))

test.each([
  [['58.1', '60.2'], 118.3, 59, 1, 0],
  [['95', '95', '60'], 250, 83, 0, 2],
  [['85', '90'], 175, 88, 1, 0],
  [['', '0'], 0, 0, 0, 0],
  [[], 0, 0, undefined, undefined],
])('%j: total %d, mean %d, best %s, weakest %s', (grades, ...figures) => {
  const { best, weakest } = extremesOf(rows(...grades))
  expect([totalOf(rows(...grades)), meanOf(rows(...grades)), best?.id, weakest?.id]).toEqual(figures)
})

test('levels include their lower limits, and an invalid grade is refused or ignored', () => {
  expect([180, '90', 89.9, 80, 60, 59.5, '', null, 'x'].map((points) => levelOf(points).from)).toEqual([90, 90, 80, 80, 60, 0, 0, 0, 0])
  expect(['0', '95.5', '', '-1', '1e3', '9.', '10000'].filter((typed) => !gradeComplaint(typed))).toEqual(['0', '95.5'])
  expect(['', 'null', '[1]'].flatMap((text) => entriesOf(text))).toEqual([])
})

test('subjects are grouped by name, with the position of the average between the extremes', () => {
  const exam = (name: string, ...grades: string[]) => ({ name, time: '', subjects: JSON.stringify(rows(...grades)) })
  expect(subjectsOf([exam('期中', '70', '88.6', '50'), exam('期末', '75', '88.7')])).toMatchObject([
    { name: '科0', rows: [{ bigName: '期中' }, { bigName: '期末' }], highest: 75, lowest: 70, mean: 73, meanAt: 60 },
    { mean: 89, meanAt: 100 },
    { mean: 50, meanAt: 50 },
  ])
})
