import { expect, test } from 'vitest'
import { addDays } from '../day'
import {
  type Goods,
  enterDate,
  getStatusClass,
  getStatusText,
  olderExpiry,
  spaceSnapshot,
  syncExpireByShelfLife,
  syncShelfLifeByExpire,
} from './space'

test.each([
  [0, -3, '已消耗', 'used'],
  [5, -3, '已过期 3 天', 'expired'],
  [5, 0, '今天过期', 'warning'],
  [5, 29, '29 天后过期', 'warning'],
  [5, 30, '30 天后过期', 'normal'],
  [5, null, '正常', 'normal'],
])('stock %i with %s days is %s', (num, days, text, look) => {
  expect([getStatusText({ num, days }), getStatusClass({ num, days })]).toEqual([text, look])
})

test('the older list starts to warn nine days before', () => {
  expect([-3, 9, 10].map(olderExpiry)).toEqual([
    { text: '已过期3天', colour: 'danger' },
    { text: '9天后过期', colour: '#FF9F14' },
    { text: '10天后过期' },
  ])
})

test.each([
  [syncExpireByShelfLife, ['2024-01-31', '', '30'], ['2024-03-01', '30']],
  [syncExpireByShelfLife, ['', '2024-05-01', '90'], ['2024-05-01', '90']],
  [syncExpireByShelfLife, ['2024-01-31', '2024-05-01', '0'], ['2024-05-01', '0']],
  [syncShelfLifeByExpire, ['2023-12-31', '2024-03-01', '7'], ['2024-03-01', '61']],
  [syncShelfLifeByExpire, ['2024-03-01', '2024-03-01', '7'], ['2024-03-01', '']],
  [syncShelfLifeByExpire, ['', '2024-03-01', '7'], ['2024-03-01', '7']],
] as const)('the dates and the shelf life follow each other: %#', (sync, [produceTime, expireTime, qualityTime], after) => {
  const dates = { produceTime, expireTime, qualityTime }
  sync(dates)
  expect([dates.expireTime, dates.qualityTime]).toEqual(after)
})

test.each([
  ['the expiry date on the package stays', { expireTime: '2024-07-01', produceTime: '2024-01-01' }, ['2024-07-01', '182']],
  ['a calculated one changes', { produceTime: '2024-01-01', qualityTime: '30' }, ['2024-01-31', '30']],
  [
    'a shelf life that was entered later is used for it',
    { expireTime: '2024-07-01', produceTime: '2024-01-01', qualityTime: '7' },
    ['2024-01-08', '7'],
  ],
  ['a shelf life without dates is used later', { qualityTime: '7', produceTime: '2024-01-01' }, ['2024-01-08', '7']],
])('the day of production is corrected: %s', (_, entries, before) => {
  const dates = { produceTime: '', expireTime: '', qualityTime: '', isExpiryGiven: 0 as const }
  const enter = (entries: object) => Object.entries(entries).forEach(([field, value]) => enterDate(dates, field as 'expireTime', value))
  enter(entries)
  expect([dates.expireTime, dates.qualityTime]).toEqual(before)
  enter({ produceTime: '2024-01-02' })
  const isKept = _.includes('stays')
  expect([dates.expireTime, dates.qualityTime]).toEqual(isKept ? ['2024-07-01', '181'] : [addDays(before[0]!, 1), before[1]])
})

test('if the shelf life is deleted, digit by digit, the date that followed from it goes, too', () => {
  const dates = { produceTime: '2024-01-01', expireTime: '', qualityTime: '', isExpiryGiven: 0 as const }
  for (const typed of ['30', '3', '']) enterDate(dates, 'qualityTime', typed)
  expect(dates.expireTime).toBe('')
})

test('the widget gets expired goods first, then those that expire soon, then low stock, and at most twelve', () => {
  const stocks = [[1, null], [1, 45], [3, 12], [0, -3], [5, -3], [2, 0], [2, 45], ...Array.from({ length: 10 }, () => [1, null])]
  const snapshot = spaceSnapshot(
    stocks.map(([num, days]) => ({ num, days }) as Goods),
    '2026-03-14',
  )
  expect(snapshot).toMatchObject({ total: 17, expired: 1, warning: 2, lowStock: 12, pendingItems: { length: 12 } })
  expect(snapshot.pendingItems.slice(0, 5).map(({ statusText, days }) => `${statusText}/${days}`)).toEqual([
    '已过期 3 天/-3',
    '今天过期/0',
    '12 天后过期/12',
    '低库存/45',
    '低库存/9999',
  ])
})
