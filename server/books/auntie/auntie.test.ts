import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Forecast, Span } from '../../../model/books/auntie'
import type { OperationName } from '../../../model/operations'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
let token: string
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())
beforeEach(async () => {
  t.at('2025-01-20 08:00:00')
  token = t.account().token
  await ask('updateMenstrual', { days: 5, intervalDays: 28, lastDay: '2024-01-10' })
})

const ask = async (name: OperationName, data = {}) => (await t.call(name, data, { token })).data
const write = (time: string, fields: object) => ask('updateMenstrualRecords', { time, ...fields })
const spansIn = async (year: number) =>
  (await ask('listMenstrualRecordsCountList', { year })).map((span: Span) => `${span.startTime.slice(5)}~${span.endTime.slice(5)}`)
/** A letter a day: R recorded, p predicted, f fertile, O ovulation, "." safe, "?" unknown. */
const month = async (queryTime: string) =>
  (await ask('listMenstrualForecast', { queryTime }))
    .map(({ type, menstrualRecords }: Forecast) => (menstrualRecords?.isMenstrual ? 'R' : type === null ? '?' : '.pfO'[type]))
    .join('')

test('a year with an early period, a late one and one without an end agrees with the table worked by hand', async () => {
  // 03-02 is four days early, 05-01 four days late; 05-29 has no end mark.
  const periods =
    '02-07~02-11 03-02~03-07 03-30~04-03 05-01~05-05 05-29~06-02 06-26~06-30 07-24~07-28 08-21~08-25 09-18~09-22 10-16~10-20 11-13~11-17 12-11~12-15'.split(
      ' ',
    )
  for (const [start, end] of periods.map((period) => period.split('~'))) {
    await write(`2024-${start}`, { isMenstrual: 1 })
    if (start !== '05-29') await write(`2024-${end}`, { goMenstrual: 1 })
  }
  expect(await spansIn(2024)).toEqual(periods)
  const table = {
    '2023-12': '???????????????????????????????',
    '2024-01': '?????????ppppp....fffffOffff...',
    '2024-02': '......RRRRRfffffOffff........',
    '2024-03': '.RRRRRR...fffffOffff.........RR',
    '2024-04': 'RRR....fffffOffff.........pppp',
    '2024-05': 'RRRRR....fffffOffff.........RRR',
    '2024-06': 'RR....fffffOffff.........RRRRR',
    '2024-12': 'f.........RRRRR....fffffOffff..',
    '2025-02': '....ppppp....fffffOffff.....',
  }
  for (const [name, days] of Object.entries(table)) expect(await month(name), name).toBe(days)
})

test('which switch a day offers, and an end that is moved', async () => {
  const offers = (...days: string[]) => Promise.all(days.map(async (day) => (await ask('detailMenstrualRecords', { day })).goMenstrual))
  await write('2024-12-30', { isMenstrual: 1 })
  expect(await offers('2024-12-29', '2024-12-30', '2024-12-31', '2025-01-13', '2025-01-14')).toEqual([0, 0, 1, 1, 0])
  await write('2025-01-05', { isMenstrual: 1, remark: '还没走' })
  expect([await spansIn(2024), await spansIn(2025)]).toEqual([['12-30~01-05'], ['12-30~01-05']])

  await write('2025-01-02', { goMenstrual: 1 })
  expect(await offers('2025-01-02', '2025-01-03')).toEqual([1, 0])
  expect((await ask('detailMenstrualRecords', { day: '2025-01-05' })).menstrualRecord).toMatchObject({ isMenstrual: 0, remark: '还没走' })

  // A period soon after outlasts a change to the one before; one under way ends today.
  await write('2025-01-10', { isMenstrual: 1 })
  await write('2025-01-12', { goMenstrual: 1 })
  await write('2025-01-01', { goMenstrual: 1 })
  await write('2025-01-19', { isMenstrual: 1 })
  expect(await spansIn(2025)).toEqual(['12-30~01-01', '01-10~01-12', '01-19~01-20'])
})

test('a start recorded near the first setup’s day replaces it', async () => {
  await write('2024-01-12', { isMenstrual: 1 })
  expect(await month('2024-01')).toBe('???????????RRRRR....fffffOffff.')
})

test('settings and days are one row each, refuse what cannot be, and go with a reset', async () => {
  await ask('updateMenstrual', { days: 6, intervalDays: 30 })
  await write('2025-01-20', { temperature: '36.55', remark: '好' })
  await write('2025-01-20', { isMenstrual: 1 })
  for (const [name, data] of [
    ['updateMenstrual', { lastDay: '2025-01-21' }],
    ['updateMenstrual', { lastDay: '2024-02-31' }],
    ['updateMenstrual', { intervalDays: 0 }],
    ['updateMenstrualRecords', { time: '2025-01-21' }],
    ['updateMenstrualRecords', { time: '2025-01-20', pain: 6 }],
  ] as const)
    expect((await t.call(name, data, { token })).code, JSON.stringify(data)).toBe(500)
  expect(await ask('listMenstrual')).toMatchObject([{ days: 6, intervalDays: 30, lastDay: '2024-01-10' }])
  expect(await ask('listMenstrualRecords', { queryMonth: '2025-01' })).toMatchObject([{ temperature: 36.55, remark: '好', isMenstrual: 1 }])

  await ask('appMenstrualReset')
  expect([await ask('listMenstrual'), await ask('listMenstrualRecords'), await month('2025-01')]).toEqual([[], [], '?'.repeat(31)])
})
