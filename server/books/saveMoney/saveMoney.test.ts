import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SavePlanPeriod } from '../../../model/books/saveMoney'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const MARCH = { name: '旅行', planType: 0, planWay: 0, dayAmount: '0.1', startDate: '2026-03-01', endDate: '2026-03-30' }

async function owner(plan: object = {}) {
  const { token } = t.account()
  const call = (name: Parameters<TestHouse['call']>[0], data: object, id?: number) => t.call(name, data, { token, id })
  const { data: id } = await call('updateSavePlan', { ...MARCH, ...plan })
  return {
    id,
    call,
    put: (time: string, amount: unknown, more = {}) => call('updateSaveMoney', { planId: id, time, amount, ...more }),
    plan: async () => (await call('appPlanDetail', { id })).data,
    filled: async () =>
      ((await call('detailSavePlan', { id })).data as SavePlanPeriod[])
        .filter((row) => row.realTotal)
        .map(({ date, realAmount, realTotal }) => `${date.slice(5)} ${realAmount} ${realTotal}`),
  }
}

test('each deposit appears in one row after the dates and the cycle have changed, and a write replaces its whole row', async () => {
  const { id, call, put, plan, filled } = await owner({ targetAmount: 999 })
  for (const day of ['01', '02', '02', '11', '17', '30']) await put(`2026-03-${day}`, 0.1)
  expect(await plan()).toMatchObject({ targetAmount: 3, haveAmount: 0.5, haveAmountRate: 16.67 })
  await call('updateSavePlan', { id, planType: 1, startDate: '2026-03-04', endDate: '2026-03-20' })
  expect(await filled()).toEqual(['03-04 0.2 0.2', '03-11 0.2 0.4', '03-18 0.1 0.5'])
  expect(await plan()).toMatchObject({ targetAmount: 0.5, haveAmount: 0.5, haveAmountRate: 100 })
  await put('2026-03-04', 0)
  await put('2026-03-18', '5')
  expect((await put('2026-03-11', '.')).code).toBe(500)
  expect(await filled()).toEqual(['03-11 0.2 0.2', '03-18 5 5.2'])
  await call('updateSavePlan', { id, planType: 3 })
  expect(await filled()).toEqual(['03-11 0.1 0.1', '03-17 0.1 0.2', '03-18 5 5.2'])
})

test.each([
  ['months', 2, '2026-03-03', ['03-03 0.1 0.1', '04-03 0.1 0.2', '05-03 0.1 0.3']],
  ['weeks', 1, '2026-03-06', ['03-06 0.1 0.1', '03-13 0.1 0.2', '03-20 0.1 0.3']],
  ['days', 0, '2026-03-03', ['03-01 0.1 0.1', '03-02 0.1 0.2', '03-03 0.1 0.3']],
])(
  'a plan by %s still has one deposit in each period after its start was corrected, and changed back',
  async (_, planType, startDate, moved) => {
    const { id, call, put, filled } = await owner({ planType, endDate: '2026-12-31' })
    const rows: SavePlanPeriod[] = (await call('detailSavePlan', { id })).data
    for (const { date } of rows.slice(0, 3)) await put(date, 0.1)
    const before = await filled()
    await call('updateSavePlan', { id, startDate })
    expect(await filled()).toEqual(moved)
    await call('updateSavePlan', { id, startDate: '2026-03-01' })
    expect(await filled()).toEqual(before)
  },
)

const YEAR = { startDate: '2026-01-01', endDate: '2026-12-31' }
const DAILY = { planType: 0, dayAmount: 10 }
test.each([
  ['raising the amount', 2, 100, { dayAmount: 150 }, 300 + 9 * 150, '100 100 100 150 150'],
  ['changing a fixed amount to a rising one', 1, 100, { planWay: 1, stepAmount: 1 }, 300 + 50 * 100 + 1375, '100 100 100 103 104'],
  ['changing days to weeks', 0, 5, { planType: 1, dayAmount: 35 }, 15 + 52 * 35, '15 35 35 35 35'],
  ['changing weeks to months', 1, 100, { planType: 2, dayAmount: 300 }, 300 + 11 * 300, '300 300 300 300 300'],
  ['changing months to days', 2, 300, DAILY, 900 + 275 * 10, '300 300 300 10 10'],
])('after %s, the savings stay and the target can still be reached', async (_, planType, dayAmount, change, target, amounts) => {
  const { id, call, put, plan } = await owner({ ...YEAR, planType, dayAmount })
  const rows = async () => (await call('detailSavePlan', { id })).data as SavePlanPeriod[]
  for (const { date } of (await rows()).slice(0, 3)) await put(date, dayAmount)
  await call('updateSavePlan', { id, ...change })
  expect(await plan()).toMatchObject({ targetAmount: target, haveAmount: 3 * dayAmount })
  const after = await rows()
  expect(after.slice(0, 5).map(({ amount }) => amount)).toEqual(amounts.split(' ').map(Number))
  for (const { date, amount, realAmount } of after) if (!realAmount) await put(date, amount)
  expect(await plan()).toMatchObject({ targetAmount: target, haveAmount: target, haveAmountRate: 100 })
})

test('months with savings stay complete when the start is corrected and the cycle becomes daily', async () => {
  const { id, call, put, plan } = await owner({ ...YEAR, planType: 2, dayAmount: 300 })
  for (const month of ['01', '02', '03']) await put(`2026-${month}-01`, 300)
  await call('updateSavePlan', { id, startDate: '2026-02-01' })
  await call('updateSavePlan', { id, ...DAILY })
  expect(await plan()).toMatchObject({ targetAmount: 900 + 245 * 10, haveAmount: 900 })
})

test('a plan whose periods lose their amounts keeps its old target', async () => {
  const { id, call, put, plan } = await owner({ ...YEAR, planType: 2, dayAmount: 100 })
  await put('2026-01-01', 100)
  await call('updateSavePlan', { id, dayAmount: 150 })
  await call('updateSavePlan', { id, planWay: 2 })
  expect(await plan()).toMatchObject({ targetAmount: 1750, haveAmount: 100 })
})

test("a tick on an outdated screen doesn't replace anything that the screen didn't show", async () => {
  const { id, call, put, filled } = await owner({ ...YEAR, planType: 1, dayAmount: 100 })
  const tick = async (time: string, amount: number, seen = 0) => (await put(time, amount, { days: 7, seen })).code
  expect([await tick('2026-01-01', 100), await tick('2026-01-01', 50), await tick('2026-01-01', 0, 50)]).toEqual([200, 500, 500])
  expect([await tick('2026-01-08', 100), await tick('2026-01-08', 0, 100), await tick('2026-01-08', 100)]).toEqual([200, 200, 200])
  expect(await filled()).toEqual(['01-01 100 100', '01-08 100 200'])
  for (const change of [{ startDate: '2026-01-03' }, { startDate: '2026-01-01', planType: 2, dayAmount: 300 }, { planType: 3 }]) {
    await call('updateSavePlan', { id, ...change })
    expect(await tick('2026-01-22', 100)).toBe(500)
  }
  // The plan was free until now. A single deposit from that time is only saved with its own id.
  await call('updateSavePlan', { id, planType: 2, dayAmount: 300 })
  expect((await put('2026-01-20', 5, { days: 0 })).code).toBe(500)
  expect(await filled()).toEqual(['01-01 200 200'])
})

test('a free plan keeps two deposits on the same day, and counts a moved one once', async () => {
  const { call, id, put, filled } = await owner({ planType: 3, targetAmount: 100, startDate: '', endDate: '' })
  const { data: first } = await put('2026-03-05', 10)
  await put('2026-03-05', 20)
  await put('2026-03-09', 15, { id: first })
  expect(await filled()).toEqual(['03-05 20 20', '03-09 15 35'])
  await call('updateSavePlan', MARCH)
  expect((await call('listSavePlan', { status: 0 })).data).toMatchObject({ allTarget: 103, allTotal: 35, allTotalRate: 33.98 })
  await call('updateSavePlanStatus', { id, status: 1 })
  expect((await call('listSavePlan', { status: 0 })).data).toMatchObject({ allTarget: 3, allTotal: 0, allTotalRate: 0 })
})

test.each([
  [{ endDate: '2026-03-01' }, '结束日期需晚于开始日期'],
  [{ endDate: '2100-03-01' }, '计划最长50年'],
  [{ planWay: 1, stepAmount: -1 }, '目标金额需大于0'],
  [{ dayAmount: 9_999_999_999 }, '目标金额过大'],
])("%j is refused, and the plan doesn't change", async (change, msg) => {
  const { id, call, plan } = await owner()
  const before = await plan()
  expect(await call('updateSavePlan', { id, ...change })).toMatchObject({ code: 500, msg })
  expect(await plan()).toEqual(before)
})

test("a yearly interest rate is a plain number that isn't negative", async () => {
  const { id: planId, call } = await owner()
  const codes = []
  for (const remark of ['', '2.5', '-1', '0x10'])
    codes.push((await call('updateSaveMoney', { planId, time: '2026-03-02', amount: 1, remark })).code)
  expect(codes).toEqual([200, 200, 500, 500])
})
