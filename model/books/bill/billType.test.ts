import { expect, test } from 'vitest'
import { type BillType, buildTree, findChoice, getTreeCount } from './billType'

const row = (id: number, parentId: BillType['parentId'] = null, more: Partial<BillType> = {}): BillType => ({
  ...{ id, parentId, name: `名${id}`, remark: '', type: 1 },
  ...more,
})
const nested = row(1, null, { children: [row(11, 1), row(12, 1)] })

test.each<[string, BillType[], string]>([
  ['flat', [row(1), row(2, 0), row(11, 1), row(12, '1')], '1(11 12) 2()'],
  ['nested', [nested, row(2, '0')], '1(11 12) 2()'],
  ['both at once', [nested, row(2, ''), row(12, 1), row(13, 1)], '1(11 12 13) 2()'],
  ['of two codes', [row(1, null, { type: '1' }), row(2, null, { type: 0 })], '1()'],
  ['with children whose parent is elsewhere', [row(91, 9), row(1), row(81, 8), row(92, 9)], '1() 81() 91() 92()'],
])('categories that come %s', (_title, records, tree) => {
  const nodes = buildTree(records, 1)
  expect(nodes.map(({ id, children }) => `${id}(${children.map((child) => child.id).join(' ')})`).join(' ')).toBe(tree)
  expect(nodes.flatMap(({ children }) => children).every(({ parentName }) => parentName === '名1')).toBe(true)
  expect(getTreeCount(nodes)).toBe(tree.match(/\d+/g)!.length)
})

test('a choice is found as root and child, whatever it was stored as', () => {
  const tree = buildTree([nested, row(2)], 1)
  const pair = { itemId: 1, subItemId: 11 }
  for (const stored of [pair, { itemId: 11, subItemId: null }]) expect(findChoice(tree, stored)).toEqual(pair)
  expect(findChoice(tree, { itemId: 1, subItemId: 99 })).toEqual({ itemId: 1, subItemId: null })
  expect(findChoice(tree, { itemId: 99, subItemId: null })).toBeUndefined()
  expect(findChoice(tree, { itemId: null, subItemId: null })).toBeUndefined()
})
