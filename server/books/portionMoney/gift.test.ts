import { afterAll, beforeAll, expect, test } from 'vitest'
import { totalOf } from '../../../model/books/portionMoney'
import { GONE } from '../../../model/refusal'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('gifts are added up by year, book and person, and are deleted with their book', async () => {
  const { token } = t.account()
  const bookId = (await t.call('updateGiftBook', { name: '婚礼', time: '2024-02-29' }, { token })).data
  await t.call('updateGiftBook', { name: '空的', time: '2023-01-01' }, { token })
  for (const sent of [
    { name: 'Ann', amount: '0.1', time: '2023-12-31' },
    { name: 'Ann ', amount: '0.2', time: '2024-01-01' },
    { name: 'Anna%', amount: '66.6', time: '2024-12-31' },
    { name: '\u3000Ann', amount: '1.1', time: '2024-02-29', bookId, type: 1 },
    { name: 'Ann', amount: '2.2', time: '2024-02-29', bookId, type: 1 },
  ])
    await t.call('updateGift', sent, { token })

  const total = async (asked: object) => totalOf((await t.call('listGift', asked, { token })).data)
  const asked = [{ type: 0 }, { type: 0, queryYear: '2024' }, { type: 1, bookId }, { name: 'Ann' }]
  expect(await Promise.all(asked.map(total))).toEqual([66.9, 66.8, 3.3, 3.6])
  expect((await t.call('listGiftBook', {}, { token })).data).toMatchObject([
    { num: 2, amount: 3.3 },
    { num: 0, amount: 0 },
  ])
  const people = async (name: string) => (await t.call('appCountByNameGift', { name }, { token })).data
  expect(await people('')).toEqual([
    { name: 'Anna%', expend: 66.6, income: 0, expendCount: 1, incomeCount: 0 },
    { name: 'Ann', expend: 0.3, income: 3.3, expendCount: 2, incomeCount: 2 },
  ])
  expect(await people('%')).toHaveLength(1)

  await t.call('deleteGiftBook', {}, { token, id: bookId })
  expect(await total({})).toBe(66.9)
  expect((await t.call('listGift', { type: 1, bookId }, { token })).msg).toBe(GONE)
})

test.each([{ amount: '.' }, { amount: '' }, { amount: -1 }, { name: '' }, { type: 1 }])('%j is refused', async (sent) => {
  const { token } = t.account()
  expect((await t.call('updateGift', { name: '甲', amount: 1, time: '2024-01-01', ...sent }, { token })).code).toBe(500)
})
