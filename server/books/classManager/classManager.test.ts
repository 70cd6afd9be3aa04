import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DayRow } from '../../../model/books/classManager'
import type { OperationName } from '../../../model/operations'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

async function worker(...names: string[]) {
  const { token } = t.account()
  const call = (name: OperationName, data = {}) => t.call(name, data, { token })
  const ids: number[] = []
  for (const name of names) ids.push((await call('updateWorkShift', { name })).data)
  const month = async (month: string): Promise<DayRow[]> => (await call('listWorkDay', { queryMonth: `${month}-01` })).data
  const rule = async (...cycle: number[]) => (await call('updateWorkRule', { name: '轮班', content: cycle.join(',') })).data
  return { call, ids, month, rule }
}

test('four shifts fill a year from 31 January on, and single days can be changed', async () => {
  const names = ['早', '中', '夜', '__proto__']
  const { call, ids, month, rule } = await worker(...names)
  await call('listWorkDayCalculate', { day: '2024-01-31', ruleId: await rule(...ids, 1), duration: 12 })
  await call('updateWorkDay', { day: '2024-02-29', type: 0, shiftId: ids[2] })
  await call('updateWorkDay', { day: '2024-03-01', type: 1, shiftId: 1, id: 999 })
  // This screen still shows the previous shift.
  expect(await call('updateWorkDay', { day: '2024-03-01', shiftId: ids[0], revision: 1 })).toMatchObject({ code: 409 })

  const changed: Record<string, string> = { '2024-02-29': '夜', '2024-03-01': '休息' }
  const counted = new Map<string, number>()
  for (let i = 0; i < 14; i++)
    for (const { date, data } of await month(new Date(Date.UTC(2024, i)).toISOString().slice(0, 7))) {
      const since = (Date.parse(date) - Date.parse('2024-01-31')) / 86_400_000
      const name = changed[date] ?? (since >= 0 && since < 366 ? [...names, '休息'][since % 5] : undefined)
      expect([date, data?.shiftName, data?.type]).toEqual([date, name, name && +(name === '休息')])
      if (name && date < '2025') counted.set(name, (counted.get(name) ?? 0) + 1)
    }
  const { shiftWorkDayGroup } = (await call('listWorkDayCount', { queryType: 3, queryTime: '2024-07-01' })).data
  expect(new Map(Object.entries<unknown[]>(shiftWorkDayGroup).map(([name, days]) => [name, days.length]))).toEqual(counted)
})

test('a deleted shift keeps its days but leaves the cycle, and a month from the 31st ends with February', async () => {
  const { call, ids, month, rule } = await worker('早', '夜')
  const [both, nights] = [await rule(...ids), await rule(ids[1]!)]
  await call('updateWorkShift', { id: ids[1], color: '#6B7ED4' })
  await call('updateWorkDay', { day: '2026-02-28', shiftId: ids[1] })
  await call('deleteWorkShift', { id: ids[1] })
  await call('listWorkDayCalculate', { day: '2026-01-31', ruleId: both, duration: 1 })
  const days = await month('2026-02')
  expect(days.map(({ data }) => data?.shiftName).join('')).toBe(`${'早'.repeat(27)}夜`)
  expect(days.at(-1)!.shiftColor).toBe('#6B7ED4')
  await call('updateWorkHours', { day: '2026-02-28', shiftId: ids[1] })
  expect((await call('listWorkHours', { queryMonth: '2026-02-01' })).data).toMatchObject([{ shiftName: '夜', shiftColor: '#6B7ED4' }])
  expect((await call('listWorkDayCalculate', { day: '2026-01-31', ruleId: nights, duration: 1 })).msg).toBe('规则中的班次已被删除')
})

test.each([
  ['2026-10', '01国庆节 02国庆节 03国庆节 04国庆节 05国庆节 06国庆节 07国庆节 10班'],
  ['2025-10', '01国庆节 02国庆节 03国庆节 04国庆节 05国庆节 06中秋节 07国庆节 08国庆节 11班'],
  ['2027-02', '05春节 06春节 07春节 08春节'],
  ['2035-02', '07春节 08春节 09春节 10春节'],
  ['2035-04', '05清明节'],
  ['2035-06', '10端午节'],
  ['2035-09', '16中秋节'],
  ['9999-12', ''],
])('the holidays and make-up days of %s', async (asked, days) => {
  const special = (await (await worker()).month(asked)).filter(({ date, type }) => type !== +(new Date(date).getUTCDay() % 6 === 0))
  expect(special.map(({ date, typeDes }) => date.slice(8) + (typeDes || '班')).join(' ')).toBe(days)
})

test('nobody can change the rest shift, and a rule only accepts shifts of the same account', async () => {
  const [{ call, rule }, other] = [await worker(), await worker('早')]
  const replies = [
    await call('updateWorkShift', { id: 1, name: '上班' }),
    await call('deleteWorkShift', { id: 1 }),
    await call('updateWorkRule', { name: '轮班', content: `1,${other.ids[0]}` }),
    await call('updateWorkRule', { name: '轮班', content: '1,,x' }),
    await call('listWorkDayCalculate', { day: '2026-01-01', ruleId: await rule(1), duration: 1200 }),
  ]
  expect(replies.map(({ code }) => code)).toEqual([500, 500, 500, 500, 500])
})
