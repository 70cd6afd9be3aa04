import { afterAll, beforeAll, expect, test } from 'vitest'
import { GONE } from '../../../model/refusal'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('goods are added up, filtered, and counted by day and by use', async () => {
  const { token } = t.account()
  const add = (goods: object) => t.call('updateAssets', { type: 0, otherItem: '[]', ...goods }, { token })
  const { data: category } = await t.call('updateTypeTime', { name: '电子', category: 'goodsType' }, { token })
  await add({
    name: '电脑_1',
    price: '100',
    produceTime: '2026-03-05',
    category,
    otherItem: '[{"name":"维修","price":"20","type":1,"date":""}]',
  })
  await add({ name: '咖啡机', price: 30, chargeMode: 1, useNum: 4, status: 1 })
  const list = async (filters: object = {}) =>
    (await t.call('listAssets', { name: '', status: '', category: '', minAmount: '', maxAmount: '', ...filters }, { token })).data
  expect(await list()).toMatchObject({
    num: 2,
    totalAmount: 150,
    totalDayAmount: 12,
    totalNumAmount: 7.5,
    list: [{ name: '电脑_1', categoryName: '电子', amount: 120, days: 10, dayPrice: 12 }, { dayPrice: 7.5 }],
  })
  expect((await list({ name: '_' })).num).toBe(1)
  expect((await list({ status: 0 })).num).toBe(1)
  expect((await list({ minAmount: '100' })).list[0].name).toBe('电脑_1')
})

test("sold goods don't get older until they are used again", async () => {
  const { token } = t.account()
  const save = async (goods: object) => (await t.call('updateAssets', goods, { token })).data
  const days = async () => (await t.call('detailAssets', { id }, { token })).data.days
  t.at('2026-03-14 09:00:00')
  const id = await save({ name: '相机', price: 100, produceTime: '2026-03-05' })
  await save({ id, status: 2, endTime: '2026-03-14' })
  t.at('2026-04-14 09:00:00')
  expect(await days()).toBe(10)
  await save({ id, status: 0, endTime: '' })
  expect(await days()).toBe(41)
  t.at('2026-03-14 09:00:00')
})

test('the total of an account is its cash and its products, and a finished product is paid back once', async () => {
  const { token } = t.account()
  const call = (name: Parameters<TestHouse['call']>[0], data: object) => t.call(name, data, { token })
  // The total that the phone sends is ignored.
  const { data: id } = await call('updateBankAssets', { name: '卡', type: 1, price: '40.10', amount: 999 })
  const product = { bankAssetsId: id, name: '定期', amount: '100.20', expectAmount: '3.03', startTime: '2025-03-14', status: 0 }
  const { data: matured } = await call('updateBankAssetsDetail', { ...product, endTime: '2026-03-14' })
  const { data: running } = await call('updateBankAssetsDetail', { ...product, amount: 50, endTime: '2026-03-15' })
  const { data: bill } = await call('updateBill', { type: 0, amount: 12, time: '2026-03-14', account: id })
  const account = async () => (await call('listBankAssets', {})).data
  expect(await account()).toMatchObject({ totalAmount: 190.3, totalPrice: 40.1, totalFinanceAmount: 150.2, totalExceptAmount: 6.06 })

  expect(await call('transferBankAssetsDetail', { id: running })).toMatchObject({ code: 500, msg: '该理财还不能转入余额' })
  const twice = await Promise.all([call('transferBankAssetsDetail', { id: matured }), call('transferBankAssetsDetail', { id: matured })])
  expect(twice.map(({ code }) => code).sort()).toEqual([200, 500])
  expect((await account()).list[0]).toMatchObject({ price: 143.33, amount: 193.33 })

  const { data } = await call('detailBankAssets', { id })
  expect(data).toMatchObject({
    bankAssets: { price: 143.33 },
    bankAssetsDetails: [{ id: running }],
    bills: [{ id: bill, amount: 12 }],
    billCount: 1,
  })
  await call('deleteBankAssets', { id })
  expect((await call('listBankAssetsDetail', {})).data).toEqual([])
  expect((await call('listBankAssetsDetail', { bankAssetsId: id })).msg).toBe(GONE)
  expect((await t.call('detailBill', {}, { token, id: bill })).data.account).toBe(id)
})
