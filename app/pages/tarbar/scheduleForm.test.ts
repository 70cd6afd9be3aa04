import { expect, test } from 'vitest'
import { type Edit, type Schedule, changed } from '@model/books/tarbar/schedule'
import { type ScheduleForm, complaintAbout, formOf, foundText, newSchedule, repeatNote, scopesOf, setEnd, setStart } from './scheduleForm'
import { isExpired, rangeText, repeatSentence } from './scheduleTexts'

const form = (values: Partial<ScheduleForm> = {}): ScheduleForm => ({ ...newSchedule('09:00', '2026-03-11'), name: '甲', ...values })
const stored = (values: Partial<Schedule> = {}) => ({ ...form(), subInfo: '[]', ...values }) as Schedule

test.each<[Partial<ScheduleForm>, string]>([
  [{}, ''],
  [{ name: '  ' }, '名称不为空'],
  [{ repeatType: 2 }, '请选择日期'],
  [{ repeatType: 3 }, '请选择日期'],
  [{ repeatType: 4, repeatTime: '0' }, '请输入间隔天数'],
  // A quarter of an hour from 23:50 ends after midnight, which isn't allowed.
  [newSchedule('23:50', '2026-03-11'), '名称不为空'],
  [{ startTime: '23:50:00', endTime: '00:05:00' }, '结束时间大于开始'],
  // The suggested times fit into the day.
  [{ ...newSchedule('23:50', '2026-03-11'), name: '甲' }, ''],
  [{ ...newSchedule('23:59', '2026-03-11'), name: '甲' }, ''],
  [{ repeatType: 1, endDate: '2026-03-10' }, '结束时间须大于开始'],
  // An end day that is left over from a repeating schedule doesn't prevent saving.
  [{ repeatType: 0, endDate: '2026-03-10' }, ''],
])('%j is refused with %j', (values, complaint) => expect(complaintAbout(form(values))).toBe(complaint))

test.each<[Partial<ScheduleForm>, string]>([
  [{ repeatType: 1 }, ''],
  [{ repeatType: 3 }, ''],
  [{ repeatType: 2, repeatTime: '2,4,1' }, '每周一、周三、周日'],
  [{ repeatType: 3, repeatTime: '1,15' }, '每月1、15号'],
  [{ repeatType: 4, repeatTime: '2' }, '间隔2天'],
])('the text for %j is %j', (values, note) => expect(repeatNote(form(values))).toBe(note))

test('the editor shows the schedule without ticks, and without a last day if it only happens once', () => {
  const values = { startTime: '', subInfo: '[{"name":"乙","status":1}]', endDate: '2026-04-01' }
  const blank = newSchedule('12:00', '2026-01-01')
  expect(formOf(stored(values), blank)).toEqual(form({ startTime: '12:00:00', subInfo: [{ name: '乙' }] }))
  expect(formOf(stored({ ...values, repeatType: 1 }), blank).endDate).toBe('2026-04-01')
})

// The day that is shown is a Wednesday.
test.each<[string, Partial<Schedule>, Edit, string, string]>([
  ['nothing', { repeatType: 1 }, {}, 'all', ''],
  ['a name', { repeatType: 1 }, { name: '乙' }, 'one future all', ''],
  ['a name, on a day without the schedule', { repeatType: 2, repeatTime: '3' }, { name: '乙' }, 'future all', ''],
  ['its weekday', { repeatType: 2, repeatTime: '4' }, { repeatTime: '5' }, 'future all', '已保存，从3月12日开始'],
  ['a later start', { repeatType: 1 }, { startDate: '2026-03-20' }, 'future all', '已保存，从3月20日开始'],
  ['an earlier start', { repeatType: 1 }, { startDate: '2026-03-01' }, 'all', ''],
  ['daily to once', { repeatType: 1, startDate: '2026-03-01' }, { repeatType: 0 }, 'all', '已保存，在3月1日'],
  ['once to daily', {}, { repeatType: 1 }, 'future all', ''],
  ['the day of a schedule that only happens once', {}, { startDate: '2026-03-10' }, 'all', '已保存，在3月10日'],
  ['an interval', { repeatType: 4, repeatTime: '1' }, { repeatTime: '3', name: '乙' }, 'all', ''],
])('after a change of %s: the days that it can apply to, and where the schedule is then', (_title, before, changes, scopes, found) => {
  const plan = stored(before)
  expect(scopesOf(plan, '2026-03-11', changes).join(' ')).toBe(scopes)
  expect(foundText(changed(plan, 'all', '2026-03-11', changes)!, '2026-03-11', plan)).toBe(found)
})

test('if the start changes, the duration stays, and if the end changes, the duration follows', () => {
  const times = form()
  setEnd(times, '10:30')
  setStart(times, '14:10')
  expect([times.endTime, times.duration]).toEqual(['15:40:00', 90])
  setEnd(times, '08:00')
  setStart(times, '16:00')
  expect([times.endTime, times.duration]).toEqual(['16:15:00', 15])
})

test.each([
  [0, '2026-03-11', '', '不重复', '2026-03-11', true],
  [0, '2026-03-12', '2026-03-01', '不重复', '2026-03-12', false],
  [1, '2026-03-01', '2026-03-11', '每天', '2026-03-01 至 2026-03-11', true],
  [1, '2026-03-01', '2026-03-12', '每天', '2026-03-01 至 2026-03-12', false],
  [2, '2026-03-01', '永远', '每周 周一、周三、周日', '2026-03-01 至 永远', false],
  [3, '', '', '每月 2号、4号、1号', '2026-03-12 起，长期重复', false],
] as const)('code %s from %j to %j', (repeatType, startDate, endDate, repeat, range, expired) => {
  const rule = { repeatType, repeatTime: '02,4,1', startDate, endDate }
  expect(repeatSentence(rule)).toBe(repeat)
  expect(rangeText(rule, '2026-03-12')).toBe(range)
  expect(isExpired(rule, '2026-03-12')).toBe(expired)
})
