import { expect, test } from 'vitest'
import { daysFrom } from './day'
import { type RepeatCodes, nextDay, occursOn, readRepeat, repeatText, rrules } from './repeat'

// The first set counts weekdays from 1 for Sunday, and an interval of N has N days in between. The second counts from 0 for Sunday,
// and an interval of N means every N days.
const between: RepeatCodes = {
  codes: { 0: 'once', 1: 'day', 2: 'week', 3: 'month', 4: 'interval', 5: 'year' },
  sunday: 1,
  interval: 'between',
}
const from: RepeatCodes = { codes: { 0: 'week', 1: 'interval', 3: 'month' }, sunday: 0 }

/** The days within two months from `first` on, as "MM-DD". */
const days = (codes: RepeatCodes, code: unknown, detail: unknown, first: string, last?: string) =>
  daysFrom(first, 62)
    .filter((day) => occursOn(readRepeat(codes, code, detail), day, first, last))
    .map((day) => day.slice(5))

test.each([
  ['once, whatever the end is', days(between, 0, '', '2026-03-14', '2026-03-01'), ['03-14']],
  ['daily until its end, across a clock change', days(between, 1, '', '2026-03-07', '2026-03-09'), ['03-07', '03-08', '03-09']],
  ['weekly', days(between, 2, '2,4,1', '2026-03-03', '2026-03-10'), ['03-04', '03-08', '03-09']],
  ['the same days, numbered from 0', days(from, 0, '1,3,0', '2026-03-03', '2026-03-10'), ['03-04', '03-08', '03-09']],
  [
    'monthly, in a month without the 30th',
    days(between, 3, '1,30,31', '2026-01-30', '2026-03-31'),
    ['01-30', '01-31', '02-01', '03-01', '03-30', '03-31'],
  ],
  ['the leap day', days(between, 3, '29', '2024-02-10'), ['02-29', '03-29']],
  ['two days in between', days(between, 4, '2', '2026-02-26', '2026-03-05'), ['02-26', '03-01', '03-04']],
  ['every two days', days(from, '1', 2, '2026-10-31', '2026-11-04'), ['10-31', '11-02', '11-04']],
  ['dates of the year', days(between, 5, '3-8,12-01', '2026-02-01'), ['03-08']],
  ['no weekday', days(between, 2, '', '2026-03-03'), []],
])('%s', (_title, found, expected) => expect(found).toEqual(expected))

test('the next occurrence may be years away, or there may be none', () => {
  const leapDay = readRepeat(between, 5, '02-29')
  const next = (day: string, last?: string) => nextDay(day, (day) => occursOn(leapDay, day, '2020-01-01', last), last)
  expect(next('2024-03-01')).toBe('2028-02-29')
  expect(next('2024-03-01', '2027-12-31')).toBeUndefined()
})

test.each([
  [0, '2026-03-14', '不重复', ['']],
  [1, '2026-03-14', '每天', ['FREQ=DAILY;INTERVAL=1']],
  [2, '2,4,1', '每周一、三、日', ['FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE,SU']],
  [2, '9', '每周', ['']],
  [3, '1,15', '每月1号、15号', ['FREQ=MONTHLY;BYMONTHDAY=1,15']],
  [4, 2, '每3天', ['FREQ=DAILY;INTERVAL=3']],
  [4, '', '每天', ['FREQ=DAILY;INTERVAL=1']],
  [5, '03-08,10-1', '每年03-08、10-01', ['FREQ=YEARLY;BYMONTH=3;BYMONTHDAY=8', 'FREQ=YEARLY;BYMONTH=10;BYMONTHDAY=1']],
])('code %s, %j: %s', (code, detail, text, rules) => {
  const repeat = readRepeat(between, code, detail)
  expect(repeatText(repeat)).toBe(text)
  expect(rrules(repeat)).toEqual(rules)
})
