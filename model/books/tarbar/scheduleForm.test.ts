/*
 * Checks the path of a schedule through its editor: which forms are refused, how a form is stored
 * and read back, what a difference between two forms offers and does, and how the start, end and
 * length stay in step. Forms become stored versions through `versionOf`, and their differences
 * from `changesOf` are applied to a plan by `changed`. Test data is built inside each case from a
 * fixed day, so no order between tests matters.
 */
import { expect, test } from 'vitest'
import { minuteOf } from '../../day'
import { type Planned, type Schedule, changed } from './schedule'
import {
  type ScheduleForm,
  changesOf,
  complaintAbout,
  formOf,
  foundText,
  newSchedule,
  repeatNote,
  scopesOf,
  setEnd,
  setStart,
  versionOf,
} from './scheduleForm'
import { isExpired, rangeText, repeatSentence } from './scheduleTexts'

/**
 * Valid by itself: once, 09:00 to 09:15. `values` come last, so a case that spreads a whole
 * `newSchedule` also brings back its empty name.
 */
const form = (values: Partial<ScheduleForm> = {}): ScheduleForm => ({ ...newSchedule('09:00', '2026-03-11'), name: '甲', ...values })

// The first failing check wins, with the name before days, interval, times and end date. At 23:50
// the new form gets the 9 minutes left until 23:59; at 23:59 it starts at 23:58 and lasts 1
// minute.
test.each<[Partial<ScheduleForm>, string]>([
  [{}, ''],
  [{ name: '  ' }, '名称不为空'],
  [{ repeatType: 2 }, '请选择日期'],
  [{ repeatType: 3, weekDays: [2] }, '请选择日期'],
  [{ repeatType: 4, interval: 0 }, '请输入间隔天数'],
  // Ten to midnight and a quarter of an hour: no schedule crosses midnight.
  [newSchedule('23:50', '2026-03-11'), '名称不为空'],
  [{ startTime: '23:50', endTime: '00:05' }, '结束时间大于开始'],
  // Its own first times fit into the day.
  [{ ...newSchedule('23:50', '2026-03-11'), name: '甲' }, ''],
  [{ ...newSchedule('23:59', '2026-03-11'), name: '甲' }, ''],
  [{ repeatType: 1, endDate: '2026-03-10' }, '结束时间须大于开始'],
  // An end that is left over from a repetition keeps nobody from saving.
  [{ repeatType: 0, endDate: '2026-03-10' }, ''],
])('%j is refused with %j', (values, complaint) => expect(complaintAbout(form(values))).toBe(complaint))

// Weekdays have to be given Monday first, because `formOf` rebuilds them in that order: [1, 2, 4]
// would come back as [2, 4, 1].
test.each<[Partial<ScheduleForm>, string, string, string]>([
  [{ repeatType: 0, endDate: '2026-04-01' }, '2026-03-11', '', ''],
  [{ repeatType: 1, endDate: '2026-04-01' }, '2026-03-11', '2026-04-01', ''],
  [{ repeatType: 2, weekDays: [2, 4, 1] }, '2,4,1', '', '每周一、周三、周日'],
  [{ repeatType: 3, monthDays: [1, 15] }, '1,15', '', '每月1、15号'],
  [{ repeatType: 4, interval: 2 }, '2', '', '间隔2天'],
])('%j is stored as %j until %j, and comes back as it was', (values, repeatTime, endDate, note) => {
  // The part has only a name, since `formOf` drops ids and ticks.
  const typed = form({ ...values, parts: [{ name: '乙' }] })
  const stored = versionOf(typed)
  expect(stored).toMatchObject({ repeatTime, endDate, startTime: '09:00:00', endTime: '09:15:00', subInfo: '[{"name":"乙"}]' })
  expect(repeatNote(typed)).toBe(note)
  // The fallback has another time and day, so a start that wasn't read from the stored row would
  // show up. The end date is the stored one, because a schedule that happens once loses its own.
  expect(formOf(stored as Schedule, newSchedule('12:00', '2026-01-01'))).toEqual({ ...typed, endDate })
})

// Seen on a Wednesday.
test.each<[string, Partial<ScheduleForm>, Partial<ScheduleForm>, string, string]>([
  ['nothing', { repeatType: 1 }, {}, 'all', ''],
  ['a name', { repeatType: 1 }, { name: '乙' }, 'one future all', ''],
  ['a name, where that day has none', { repeatType: 2, weekDays: [3] }, { name: '乙' }, 'future all', ''],
  ['its weekday', { repeatType: 2, weekDays: [4] }, { weekDays: [5] }, 'future all', '已保存，从3月12日开始'],
  ['a later beginning', { repeatType: 1 }, { startDate: '2026-03-20' }, 'future all', '已保存，从3月20日开始'],
  ['an earlier beginning', { repeatType: 1 }, { startDate: '2026-03-01' }, 'all', ''],
  ['daily to once', { repeatType: 1, startDate: '2026-03-01' }, { repeatType: 0 }, 'all', '已保存，在3月1日'],
  ['once to daily', {}, { repeatType: 1 }, 'future all', ''],
  ['the day of what happens once', {}, { startDate: '2026-03-10' }, 'all', '已保存，在3月10日'],
  ['an interval', { repeatType: 4 }, { interval: 3, name: '乙' }, 'all', ''],
])('changed was %s: for which days, and where it is found then', (_title, before, after, scopes, found) => {
  const plan = versionOf(form(before))
  const changes = changesOf(form(before), form({ ...before, ...after }))
  // Weekday 3 is Tuesday, so that row has nothing on the Wednesday to change and 'one' is missing.
  expect(scopesOf(plan, '2026-03-11', changes).join(' ')).toBe(scopes)
  // The old plan matters: if it didn't show on that day either, the text stays empty. A schedule
  // moved to 10 March is only found by the second search, which starts from the beginning.
  expect(foundText(changed(plan, 'all', '2026-03-11', changes)!, '2026-03-11', plan)).toBe(found)
})

/** Mondays and Wednesdays from nine for a quarter of an hour, in the editors of two devices. */
test.each<[string, (form: ScheduleForm) => unknown, (form: ScheduleForm) => unknown, string]>([
  [
    'monthly, and Friday added',
    (a) => Object.assign(a, { repeatType: 3, monthDays: [15] }),
    (b) => (b.weekDays = [2, 4, 6]),
    '2 2,4,6 9+15',
  ],
  ['Sunday added, and Friday', (a) => (a.weekDays = [2, 4, 1]), (b) => (b.weekDays = [2, 4, 6]), '2 2,4,6,1 9+15'],
  ['one day taken, and the other', (a) => (a.weekDays = [2]), (b) => (b.weekDays = [4]), '2 4 9+15'],
  [
    'monthly, and begun later',
    (a) => Object.assign(a, { repeatType: 3, monthDays: [15] }),
    (b) => (b.startDate = '2026-03-20'),
    '3 15 9+15',
  ],
  ['daily, and begun later', (a) => (a.repeatType = 1), (b) => (b.startDate = '2026-03-20'), '1  9+15'],
  ['earlier, and longer', (a) => setStart(a, '06:00'), (b) => setEnd(b, '10:00'), '2 2,4 6+60'],
  ['longer, and earlier', (a) => setEnd(a, '10:00'), (b) => setStart(b, '06:00'), '2 2,4 6+60'],
])('two devices change one schedule: %s', (_title, one, other, expected) => {
  const before = form({ repeatType: 2, weekDays: [2, 4] })
  const after = [one, other].reduce<Planned>((plan, change) => {
    // A shallow copy shares its arrays with `before`, so the changes must assign new arrays. A
    // push would alter both forms and leave no difference.
    const edited = { ...before }
    change(edited)
    // Each edit is compared with the common `before`, not with the other device's result, and then
    // applied to the plan as it is by now.
    return changed(plan, 'all', '2026-03-11', changesOf(before, edited))!
  }, versionOf(before))
  const { repeatType, repeatTime, startTime, endTime, duration } = after
  // `parseInt` keeps the hour of "09:00:00". The daily row has two spaces because its `repeatTime`
  // is empty.
  expect(`${repeatType} ${repeatTime} ${parseInt(startTime)}+${duration}`).toBe(expected)
  // The string above leaves out the end, so an end that didn't follow would go unnoticed there.
  expect(minuteOf(endTime) - minuteOf(startTime)).toBe(duration)
})

test('the length goes along with the start, and follows the end', () => {
  const times = form()
  setEnd(times, '10:30')
  setStart(times, '14:10')
  expect([times.endTime, times.duration]).toEqual(['15:40', 90])
  // 08:00 is before 14:10, which makes the length -370. The next `setStart` replaces any length of
  // 0 or less with 15.
  setEnd(times, '08:00')
  setStart(times, '16:00')
  expect([times.endTime, times.duration]).toEqual(['16:15', 15])
})

// The last day itself still counts: seen from 12 March, an end on the 11th is expired and one on
// the 12th isn't. Without repetition the start date decides, whatever end is left over.
test.each([
  [0, '2026-03-11', '', '不重复', '2026-03-11', true],
  [0, '2026-03-12', '2026-03-01', '不重复', '2026-03-12', false],
  [1, '2026-03-01', '2026-03-11', '每天', '2026-03-01 至 2026-03-11', true],
  [1, '2026-03-01', '2026-03-12', '每天', '2026-03-01 至 2026-03-12', false],
  [2, '2026-03-01', '永远', '每周 周一、周三、周日', '2026-03-01 至 永远', false],
  [3, '', '', '每月 2号、4号、1号', '2026-03-12 起，长期重复', false],
] as const)('code %s from %j to %j', (repeatType, startDate, endDate, repeat, range, expired) => {
  // All rows share these days: the weekly text sorts them Monday first, while the monthly one
  // keeps their order.
  const rule = { repeatType, repeatTime: '02,4,1', startDate, endDate }
  expect(repeatSentence(rule)).toBe(repeat)
  expect(rangeText(rule, '2026-03-12')).toBe(range)
  expect(isExpired(rule, '2026-03-12')).toBe(expired)
})
