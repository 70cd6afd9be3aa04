import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { OperationName } from '../../../model/operations'
import { name, sql } from '../../store'
import { fillPayments } from './migrations'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
let token: string
beforeAll(async () => void (t = await openTestHouse()))
beforeEach(() => void ({ token } = t.account()))
afterAll(() => t.close())

async function ok(name: OperationName, data: object = {}, id?: number) {
  const reply = await t.call(name, data, { token, id })
  expect(reply.msg).toBe('操作成功')
  return reply.data
}
const refusal = async (name: OperationName, data: object, id?: number) => (await t.call(name, data, { token, id })).msg
const time = '2026-03-10 08:00:00'
const card = async (id: number) => (await ok('detailsMemberCard', { id })).memberCard
const consume = (values: object) => ok('updateMemberCardLog', { time, ...values })
const recharge = (values: object) => ok('appRechargeMemberCardLog', { time, price: 50, ...values })

test('the balance of a count card follows all changes of its records, even after the card has changed its type', async () => {
  const cardId = await ok('updateMemberCard', { name: '游泳', amount: '300', totalTimes: '10', residueTimes: '8' })
  const times = () => card(cardId).then(({ residueTimes, totalTimes }) => [residueTimes, totalTimes])
  const [used, added] = [await consume({ cardId, num: 3, timesChange: 99 }), await recharge({ cardId, num: 5, type: 1 })]
  expect(await times()).toEqual([10, 15])
  expect(await refusal('updateMemberCardLog', { id: used, num: 14 })).toBe('剩余次数不足')
  await consume({ id: used, num: 13 })
  expect(await times()).toEqual([0, 15])
  await recharge({ id: used, num: 2 })
  expect(await times()).toEqual([15, 17])
  await consume({ id: added })
  expect(await times()).toEqual([5, 12])

  await ok('updateMemberCard', { id: cardId, category: 1, residueAmount: '' })
  for (const id of [used, added]) await ok('deleteMemberCardLog', {}, id)
  expect(await card(cardId)).toMatchObject({ residueTimes: 8, totalTimes: 10, residueAmount: 300 })
})

test('a new card or subscription that is corrected after a lost reply has the corrected balance and payment', async () => {
  const save = async (name: OperationName, data: object) =>
    (await t.call(name, { ...data, revision: 0 }, { token, headers: { requestId: name } })) as { code: number; data: number }
  const bread = { name: '面包', category: 1 }
  await save('updateMemberCard', { ...bread, amount: 100 })
  const { data: cardId } = await save('updateMemberCard', { ...bread, amount: 150 })
  expect(await ok('listMemberCard')).toMatchObject([{ id: cardId, amount: 150, residueAmount: 150 }])

  const films = { type: 1, startDate: '2026-03-01', endDate: '2026-04-01' }
  await save('updateMemberAccount', { ...films, amount: 20 })
  const { data: accountId } = await save('updateMemberAccount', { ...films, amount: 25 })
  expect(await ok('listMemberAccount')).toMatchObject([{ id: accountId, amount: 25, totalAmount: 25 }])
  // Once it has a payment, it is no longer new.
  await ok('updateMemberAccountLog', { accountId, time: '2099-01-01 00:00:00', startDate: '2026-04-01', endDate: '2026-05-01', price: 25 })
  t.house.store.run(sql`UPDATE "memberAccountLog" SET "createTime" = '2099-01-01 00:00:00' WHERE "startDate" = '2026-04-01'`)
  expect((await save('updateMemberAccount', { ...films, amount: 30 })).code).toBe(409)
  expect(await ok('listMemberAccount')).toMatchObject([{ id: accountId, totalAmount: 50 }])
})

test('a stored-value card is calculated in cents, and the overview groups payments by category and month', async () => {
  const type = await ok('updateTypeCommon', { name: '餐饮', category: 'cardType' })
  const cardId = await ok('updateMemberCard', { name: '面包', category: 1, amount: 0.3, type })
  const other = await ok('updateMemberCard', { name: '100%', amount: 1, totalTimes: 1, residueTimes: 1 })
  await consume({ cardId: other, num: 1, price: '' })
  const logs = [await consume({ cardId, price: 0.1, time: '2026-02-28 23:59:59' }), await recharge({ cardId })]
  expect(await refusal('updateMemberCardLog', { cardId, time, price: 50.21 })).toBe('余额不足')
  logs.push(await consume({ cardId, price: 50.2, time: '2026-03-01 00:00:00' }))
  await ok('updateMemberCardLog', { id: logs[0], cardId: other })
  expect((await card(cardId)).residueAmount).toBe(0)
  expect(await ok('appShowCountMemberCard', { type })).toEqual({ totalPrice: 50.2, dayPrice: 3.59, allNum: 2, allPrice: 50.3 })
  expect((await ok('appShowCountMemberCard')).allNum).toBe(3)
  expect(await ok('listMemberCard', { name: '%' })).toMatchObject([{ id: other }])

  const [early, recharged, late] = logs
  const spent = '这笔充值已经用掉，请先删除相应的消费，或修改卡片'
  expect(await refusal('deleteMemberCardLog', {}, recharged)).toBe(spent)
  expect(await refusal('appRechargeMemberCardLog', { id: recharged, price: 49.99 })).toBe(spent)
  for (const id of [early, late, recharged]) await ok('deleteMemberCardLog', {}, id)
  expect((await card(cardId)).residueAmount).toBe(0.3)
  await ok('deleteMemberCard', {}, other)
  expect((await ok('appShowCountMemberCard')).allNum).toBe(0)
})

test.each([
  [
    [0, 1, 2],
    ['2028-12-31', '2026-12-31', '2026-12-31'],
  ],
  [
    [1, 2, 0],
    ['2027-12-31', '2027-12-31', '2026-12-31'],
  ],
])('a term card ends on its first end date again after its records were deleted in the order %j', async (order, ends) => {
  const cardId = await ok('updateMemberCard', { name: '健身', category: 2, amount: 1, startDate: '2026-01-01', endDate: '2026-12-31' })
  const logs = []
  for (const expireDate of ['2027-12-31', '2028-12-31', '']) logs.push(await recharge({ cardId, expireDate }))
  await consume({ id: logs[0], remark: '改个备注' })
  await ok('updateMemberCard', await card(cardId))
  expect((await card(cardId)).endDate).toBe('2028-12-31')
  for (const [i, place] of order.entries()) {
    await ok('deleteMemberCardLog', {}, logs[place])
    expect((await card(cardId)).endDate).toBe(ends[i])
  }
})

test('subscriptions are renewed and added up, and an end date that was entered by hand replaces earlier renewals', async () => {
  const accountId = await ok('updateMemberAccount', { type: 1, amount: 19.9, startDate: '2026-01-01', endDate: '2026-01-31' })
  const end = async () => (await ok('detailsMemberAccount', { id: accountId })).memberAccount.endDate
  const pay = (startDate: string, endDate: string, more = {}) =>
    ok('updateMemberAccountLog', { accountId, time: `${startDate} 09:00:00`, startDate, endDate, price: 20.1, ...more })
  const [february, march] = [await pay('2026-02-01', '2026-03-02'), await pay('2026-03-03', '2026-04-01')]
  expect(await end()).toBe('2026-04-01')
  expect(await ok('appShowCountMemberAccount')).toEqual({ monthTotalAmount: 20.1, dayAmount: 1.44, allNum: 1, allTotalAmount: 60.1 })

  // An additional payment for the same period counts as well.
  await pay('2026-01-01', '2026-01-31', { price: 9.9 })
  const forGood = await ok('updateMemberAccount', { type: 6, paymentCycle: 3, amount: 68, startDate: '2025-05-10', endDate: '2125-05-09' })
  await pay('2025-05-10', '2125-05-09', { accountId: forGood, price: 10 })
  expect(await ok('listMemberAccount', { typeName: '' })).toMatchObject([{ totalAmount: 78 }, { totalAmount: 70, typeName: '视频会员' }])
  expect(await ok('appShowCountMemberAccount', { classify: -3 })).toMatchObject({ allNum: 1, allTotalAmount: 78 })

  for (const id of [february, march]) await ok('deleteMemberAccountLog', {}, id)
  expect(await end()).toBe('2026-01-31')
  const again = await pay('2026-02-01', '2026-03-02')
  await ok('updateMemberAccount', { id: accountId, endDate: '2026-02-15' })
  await ok('updateMemberAccountLog', { id: again, remark: '退订了' })
  expect(await end()).toBe('2026-02-15')
})

test("subscriptions still show the name of a deleted type, and the types of the system can't be changed", async () => {
  const type = await ok('updateMemberType', { name: '修图', classify: -3 })
  await ok('updateMemberAccount', { type, amount: 0, startDate: '2026-01-01', endDate: '2026-01-31', accountPassword: 'x' })
  await ok('deleteMemberType', {}, type)
  const [listed] = await ok('listMemberAccount', { typeName: '修' })
  expect([listed.typeName, listed.accountPassword]).toEqual(['修图', undefined])
  expect(await ok('listMemberType', { classify: -3 })).toHaveLength(3)
  expect([await refusal('updateMemberType', { id: 1, name: '我的' }), await refusal('deleteMemberType', {}, 1)]).toEqual([
    '记录不存在',
    '记录不存在',
  ])
})

test("a payment is only corrected in its own record, and saving the subscription doesn't change it or its end date", async () => {
  const id = await ok('updateMemberAccount', { type: 1, amount: 250, startDate: '2025-12-15', endDate: '2026-01-14' })
  const total = async () => (await ok('listMemberAccount'))[0].totalAmount
  const paid = async () => (await ok('listMemberAccountLog', { accountId: id })).map(({ price }: { price: number }) => price)
  const [first] = await ok('listMemberAccountLog', { accountId: id })
  await ok('updateMemberAccountLog', { id: first.id, price: 25, time: '2025-12-01 09:00:00', endDate: '2026-01-20' })
  await ok('updateMemberAccount', { id, autoRenew: 1, amount: 30 })
  expect([await total(), await paid()]).toEqual([25, [25]])
  const { endDate, revision } = (await ok('detailsMemberAccount', { id })).memberAccount
  expect(endDate).toBe('2026-01-20')
  const pay = (startDate: string, endDate: string, price: number) =>
    ok('updateMemberAccountLog', { accountId: id, time: `${startDate} 09:00:00`, startDate, endDate, price })
  await pay('2026-01-15', '2026-02-13', 30)
  // An editor that was opened before the renewal learns the new end date.
  const late = await t.call('updateMemberAccount', { id, revision, endDate: '2026-01-25' }, { token })
  expect(late).toMatchObject({ code: 409, data: { id, endDate: '2026-02-13', typeName: '视频会员' } })
  await ok('updateMemberAccount', { id, paymentCycle: 3, amount: 198, startDate: '2026-02-14', endDate: '2126-02-13' })
  expect(await paid()).toEqual([30, 25])
  const forGood = await pay('2026-02-14', '2126-02-13', 198)
  expect([await total(), await paid()]).toEqual([253, [198, 30, 25]])
  await ok('deleteMemberAccountLog', {}, forGood)
  expect(await total()).toBe(55)
})

test('records of earlier versions are converted to payments once, and the end dates stay the same', async () => {
  const { store } = t.house
  // The databases of those versions still have these columns.
  for (const column of ['ownEndDate', 'firstKept']) store.run(sql`ALTER TABLE "memberAccount" ADD COLUMN ${name(column)}`)
  for (const column of ['movesEnd', 'isFirst']) store.run(sql`ALTER TABLE "memberAccountLog" ADD COLUMN ${name(column)}`)
  const older = async (
    account: object,
    ownEndDate: string,
    firstKept: number,
    records: { start: string; price: number; isFirst?: 1 }[],
  ) => {
    const id = await ok('updateMemberAccount', { type: 1, startDate: '2026-01-01', endDate: '2026-01-31', ...account })
    store.run(sql`DELETE FROM "memberAccountLog" WHERE "accountId" = ${id}`)
    store.run(sql`UPDATE "memberAccount" SET "ownEndDate" = ${ownEndDate}, "firstKept" = ${firstKept} WHERE "id" = ${id}`)
    for (const { start, price, isFirst } of records) {
      const period = { startDate: start, endDate: '2026-03-31', time: `${start} 09:00:00` }
      const log = await ok('updateMemberAccountLog', { accountId: id, price, ...period })
      store.run(sql`UPDATE "memberAccountLog" SET "isFirst" = ${isFirst ?? 0}, "movesEnd" = ${isFirst ? 0 : 1} WHERE "id" = ${log}`)
    }
    return id
  }
  const [january, march] = ['2026-01-01', '2026-03-01']
  const own = '2026-01-31'
  const ids = [
    await older({ amount: 198, endDate: '2026-03-31' }, own, 0, [{ start: march, price: 50 }]),
    await older({ amount: 198, endDate: '2026-03-31' }, own, 1, [
      { start: january, price: 198, isFirst: 1 },
      { start: march, price: 100 },
    ]),
    // The user upgraded within the paid period. Earlier versions counted that instead of the first payment.
    await older({ amount: 198, endDate: '2026-03-31' }, own, 1, [
      { start: january, price: 198, isFirst: 1 },
      { start: '2026-02-01', price: 50 },
    ]),
    // The start was corrected after the user had recorded the payment.
    await older({ amount: 198, startDate: '2026-01-03' }, own, 1, [
      { start: '2026-01-03', price: 198, isFirst: 1 },
      { start: january, price: 198 },
    ]),
    await older({ amount: 68, paymentCycle: 3 }, own, 0, []),
    await older({ amount: 68, paymentCycle: 3, endDate: '2026-03-31' }, own, 0, [{ start: '2026-01-02', price: 68 }]),
    await older({ amount: 0 }, own, 0, []),
  ]
  fillPayments(store)
  const seen = async () => {
    const rows: { id: number; endDate: string; totalAmount: number }[] = await ok('listMemberAccount')
    return ids.map((id) => rows.find((row) => row.id === id)!).map(({ endDate, totalAmount }) => `${endDate.slice(5)} ${totalAmount}`)
  }
  const paid = ['03-31 248', '03-31 298', '03-31 248', '03-31 198', '01-31 68', '03-31 68', '01-31 0']
  expect(await seen()).toEqual(paid)
  t.at('2026-04-01 09:00:00')
  for (const id of ids) await ok('updateMemberAccount', { id, remark: '备注', amount: 30 })
  expect(await seen()).toEqual(paid)
  const [renewal] = await ok('listMemberAccountLog', { accountId: ids[0] })
  await ok('deleteMemberAccountLog', {}, renewal.id)
  expect((await seen())[0]).toBe('01-31 198')
})
