import { expect, test } from 'vitest'
import { mergeOrder } from './order'

test('after sorting a category, its rows share the places that they had before', () => {
  const rows = (...ids: number[]) => ids.map((id) => ({ id }))
  expect(mergeOrder(rows(1, 2, 3, 4, 5), rows(4, 2))).toEqual(rows(1, 4, 3, 2, 5))
})
