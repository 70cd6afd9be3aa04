import { expect, test } from 'vitest'
import { drinkFigures, nextLevel, parseWarnTime, percentDrunk } from './drink'

test.each([
  [1999, 2000, 99],
  [2500, 2000, 125],
  [4.35, 15, 29],
  [250, 0, 0],
  [0, 0, 0],
])('%d of %d ml are %d percent', (drunk, target, percent) => expect(percentDrunk(drunk, target)).toBe(percent))

test('averages are calculated from days, not from single drinks', () => {
  const on = (time: string, ...amounts: number[]) => amounts.map((capacity) => ({ time, capacity }))
  expect(drinkFigures([])).toEqual({ days: 0, total: 0, average: 0, most: 0 })
  expect(drinkFigures([...on('2024-02-29', 999.7, 0.1, 0.2), ...on('2024-03-01', 1001)])).toEqual({
    days: 2,
    total: 2001,
    average: 1001,
    most: 1001,
  })
})

test('the level slows down and stops exactly at its goal', () => {
  function way(level: number, goal: number) {
    const levels = []
    while (level !== goal) levels.push((level = nextLevel(level, goal)))
    return levels
  }
  expect(way(0, 75).slice(0, 6)).toEqual([4, 8, 12, 16, 19, 22])
  expect(way(0, 75)).toHaveLength(40)
  expect(way(100, 0).slice(0, 5)).toEqual([95, 90, 85, 80, 76])
  expect(way(3, 3.5)).toEqual([3.5])
})

test('only valid reminders are read, and each time only once', () => {
  for (const text of ['', 'null', '{', '{"time":"08:00"}']) expect(parseWarnTime(text)).toEqual([])
  const stored = ['21:00:00', '25:00', null, { time: '08:00', eventIds: 7 }, { time: '08:00', eventId: '9' }, {}]
  expect(parseWarnTime(JSON.stringify(stored))).toEqual([
    { time: '21:00', eventId: '' },
    { time: '08:00', eventId: '7' },
  ])
})
