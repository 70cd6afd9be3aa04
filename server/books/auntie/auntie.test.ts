import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { Forecast, Span } from '../../../model/books/auntie'
import { monthDays } from '../../../model/day'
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
/** One letter for each day: R is recorded, p predicted, f fertile, O ovulation, "." safe, "?" unknown. */
const month = async (queryTime: string) =>
  (await ask('listMenstrualForecast', { queryTime }))
    .map(({ type, menstrualRecords }: Forecast) => (menstrualRecords?.isMenstrual ? 'R' : type === null ? '?' : '.pfO'[type]))
    .join('')

test('a year with an early period, a late one and one without an end matches a table that was calculated by hand', async () => {
  // 03-02 is four days early, and 05-01 is four days late. The end of 05-29 isn't marked.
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

test.each<[string, marks: string, periods: string[], offersEnd: number[]]>([
  ['its usual length', '02 came', ['02~06'], [3, 4, 5, 6]],
  ["longer, although one day wasn't marked", '02 came, 08 came', ['02~08'], [3, 4, 5, 6, 7]],
  ['ended, and bleeding again on the day after', '02 came, 04 ended, 05 came', ['02~05'], [3, 4]],
  ['an end that is moved in both directions', '02 came, 05 ended, 04 ended, 05 not ended, 04 not ended, 03 ended', ['02~03'], [3]],
  ['one before an existing period', '14 came, 17 ended, 03 came, 05 ended', ['03~05', '14~17'], [4, 5, 15, 16, 17]],
  ['a start that was marked by mistake', '10 came, 12 came, 10 not came', ['12~16'], [13, 14, 15, 16]],
  ['ended long after the usual day', '02 came, 13 ended', ['02~13'], [3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13]],
  ['still going on', '19 came', ['19~20'], [20]],
])('a period: %s', async (_, marks, periods, offersEnd) => {
  for (const [day, ...words] of marks.split(', ').map((mark) => mark.split(' ')))
    await write(`2025-01-${day}`, { [words.at(-1) === 'came' ? 'isMenstrual' : 'goMenstrual']: words.length === 1 ? 1 : 0 })
  expect(await spansIn(2025)).toEqual(periods.map((period) => period.replace(/\d+/g, '01-$&')))
  const days = monthDays('2025-01').slice(0, 20)
  const details = await Promise.all(days.map((day) => ask('detailMenstrualRecords', { day })))
  expect(details.flatMap(({ goMenstrual }, i) => (goMenstrual ? i + 1 : []))).toEqual(offersEnd)
})

test('a changed length applies to the current period and cycle, but not to earlier ones', async () => {
  await write('2024-11-25', { isMenstrual: 1 })
  await write('2024-12-23', { isMenstrual: 1 })
  await write('2025-01-18', { isMenstrual: 1 })
  const before = [await month('2024-12'), await spansIn(2024)]
  t.at('2025-01-21 08:00:00')
  await ask('updateMenstrual', { days: 7, intervalDays: 32 })
  expect([await month('2024-12'), await spansIn(2024)]).toEqual(before)
  expect(await month('2025-01')).toBe('fffOffff.........RRRRppp......f')
  expect(await month('2025-02')).toBe('ffffOffff.........ppppppp...')

  t.at('2025-02-20 08:00:00')
  await write('2025-02-20', { isMenstrual: 1 })
  const january = await month('2025-01')
  await ask('updateMenstrual', { days: 4, intervalDays: 25 })
  expect(await month('2025-01')).toBe(january)
})

test("bleeding that comes back soon after a period's end isn't a new start, and doesn't change the forecast", async () => {
  await write('2024-12-01', { isMenstrual: 1 })
  await write('2024-12-04', { goMenstrual: 1 })
  await write('2024-12-07', { isMenstrual: 1, flowRate: 1 })
  expect([await month('2024-12'), await spansIn(2024)]).toEqual(['RRRR..R..fffffOffff.........ppp', ['12-01~12-04', '12-07~12-07']])
})

test('a recorded start near the day from the first setup replaces it', async () => {
  await write('2024-01-12', { isMenstrual: 1 })
  expect(await month('2024-01')).toBe('???????????RRRRR....fffffOffff.')
})

test('the day from the first setup no longer leads to forecasts once it is removed', async () => {
  await write('2024-01-10', { isMenstrual: 1 })
  await write('2024-01-10', { isMenstrual: 0 })
  expect(await month('2024-01')).toBe('?'.repeat(31))
  await write('2023-12-18', { isMenstrual: 1 })
  expect(await month('2024-01')).toBe('Offff.........ppppp....fffffOff')
})

test('settings and days have one row each, refuse impossible values, and are deleted by a reset', async () => {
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
