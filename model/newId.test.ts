import { expect, test } from 'vitest'
import { withRow } from './newId'

test('a row that is saved again keeps its id and place, and a new one never gets an id that is in use', () => {
  const list = [
    { id: '500', day: 1 },
    { id: '900', day: 2 },
  ]
  expect(withRow(list, list[0], { day: 7 }, new Date(1000))).toEqual([{ id: '500', day: 7 }, list[1]])
  expect(withRow(list, undefined, { day: 3 }, new Date(500)).at(-1)).toEqual({ id: '901', day: 3 })
})
