import { expect, test } from 'vitest'
import { daysFrom } from '../../day'
import { checkinBody, checkinComplaint, endFrom, endingAt, measuresFor, newCheckin, timesOf } from './checkin'
import { actualText, endAfter, getLogDate, logMinutes, timesText } from './logs'
import { type SportPlan, getNearestPlanDate, isPlanForDate, scheduleText } from './plans'
import { configOf, getDisplayIcon, groupByConfig } from './types'

const planWith = (fields: Partial<SportPlan>) =>
  ({ startDate: '', endDate: '', repeatType: 0, repeatTime: '', status: 0, endedDate: '', ...fields }) as SportPlan
const sport = (name: string, config?: object) => ({ id: 1, name, colour: '', icon: '', config: config ? JSON.stringify(config) : '' })

test.each<[Partial<SportPlan>, string]>([
  [{ startDate: '2028-02-28', endDate: '2028-03-01' }, '28 29 01'],
  [{ repeatType: 1, repeatTime: '0,3,5' }, '27 01 03'],
  [{ repeatType: 1 }, ''],
  [{ repeatType: 2, repeatTime: '2,29,31' }, '29 02'],
  [{ status: 1 }, ''],
  [{ status: 2, endedDate: '2028-02-28' }, '27 28'],
  [{ status: 2, endedDate: '2028-03-02', endDate: '2028-02-27' }, '27'],
])('the days of plan %j', (fields, days) => {
  const due = daysFrom('2028-02-27', 7).filter((date) => isPlanForDate(planWith(fields), date))
  expect(due.map((date) => date.slice(8)).join(' ')).toBe(days)
})

test.each<[Partial<SportPlan>, string]>([
  [{}, '2026-05-07'],
  [{ repeatType: 1, repeatTime: '2' }, '2026-05-05'],
  [{ repeatType: 1, repeatTime: '6' }, '2026-05-09'],
  [{ repeatType: 2, repeatTime: '31', startDate: '2027-06-01' }, '2027-07-31'],
  [{ startDate: '2026-04-01', endDate: '2026-04-30' }, '2026-04-01'],
  [{ status: 1 }, '2026-05-05'],
])('on a Tuesday, with Thursday shown, plan %j appears on %s', (fields, date) => {
  expect(getNearestPlanDate(planWith(fields), '2026-05-07', '2026-05-05')).toBe(date)
})

test.each<[Partial<SportPlan>, ...string[]]>([
  [{ startDate: '2026-05-01', endDate: '2026-06-30' }, '每天 · 5/1-6/30', ...Array(2).fill('2026-05-01 至 2026-06-30 · 每日')],
  [{ endDate: '2026-06-30', repeatType: 1 }, '每周 · 长期计划', '2026-06-30 结束 · 未设置重复', '未设置周期 · 每周'],
  [
    { startDate: '2026-05-01', repeatType: 1, repeatTime: '0,5' },
    '周日、周五 · 5/1开始',
    '2026-05-01 开始 · 日、五',
    '2026-05-01 开始 · 周日、周五',
  ],
])('the texts of home, calendar and manager for plan %j', (fields, ...texts) => {
  expect((['home', 'calendar', 'manager'] as const).map((where) => scheduleText(planWith(fields), where))).toEqual(texts)
})

test.each([
  ['2026-05-03 08:00:00', { duration: 45 }, '2026-05-03', 45, '07:00-08:00 · 45分钟'],
  ['2026-05-03 08:30:00', { duration: '' }, '2026-05-03', 90, '07:00-08:30 · 1小时30分钟'],
  ['', {}, '2026-05-03', 0, '07:00-07:00 · 未填时长'],
  ['', { startDate: '2025-12-31', endDate: '2026-01-01' }, '2025-12-31', 1440, '12/31 07:00-01/01 07:00 · 24小时'],
])('a check-in until "%s" with %j', (endTime, values, ...expected) => {
  const log = { startTime: '2026-05-03 07:00:00', endTime, configValue: JSON.stringify(values) }
  expect([getLogDate(log), logMinutes(log), timesText(log)]).toEqual(expected)
})

test('the amounts as texts', () => {
  const log = { startTime: '', endTime: '', configValue: '{"duration":30,"distance":"","count":"0"}' }
  expect(([0, 1, 2] as const).map((targetType) => actualText({ targetType }, log))).toEqual(['30分钟', '已记录', '0次'])
})

test("the times of a check-in that begins at 23:50 on New Year's Eve", () => {
  const form = newCheckin('2026-12-31', '23:50')
  const times = [
    form,
    { ...form, ...endAfter(form, 1450.6) },
    endingAt({ ...form, startClock: '08:00' }, { endClock: '07:00' }),
    endingAt(form, { endDate: '2026-01-01' }),
    { ...form, ...endFrom({ ...form, startClock: '18:00', endDate: '2027-01-01', endClock: '18:55' }, 1145, true) },
    { ...form, ...endFrom({ ...form, startClock: '22:00', endDate: '2027-01-01', endClock: '12:50' }, 780, true) },
    timesOf(form, { startTime: '08:00', endTime: '08:45' }),
  ]
  expect(times.map(({ endDate, endClock, duration }) => `${endDate} ${endClock} ${duration}`)).toEqual([
    '2027-01-01 00:20 30',
    '2027-01-02 00:01 30',
    '2027-01-01 07:00 1380',
    '2026-12-31 00:20 0',
    '2026-12-31 18:55 55',
    '2027-01-01 12:50 890',
    '2026-12-31 08:45 45',
  ])
})

test('a target adds its input, and a typing mistake is only reported while the input is shown', () => {
  const shown = measuresFor(sport('瑜伽', { fields: ['calories', 'duration'] }), { targetType: 1 })
  expect(shown.map(({ label }) => label)).toEqual(['运动时长', '实际距离', '运动次数'])
  const form = { ...newCheckin('2026-05-03', '08:00'), sportId: 1, duration: '', distance: '5km', sets: '3' }
  expect([checkinComplaint(form, shown), checkinComplaint(form, measuresFor())]).toEqual(['请输入正确的实际距离', ''])
  expect(checkinBody(form).configValue).toMatch(/^{"sets":"3","start/)
})

test('missing settings of a sport follow from its name', () => {
  const types = [sport('晨跑'), sport('平板支撑'), sport('乒乓'), sport('哑铃'), sport('跑酷', { category: 'street' })]
  expect(types.map((type) => configOf(type).unit).join()).toBe('公里,分钟,分钟,组,公里')
  expect(groupByConfig(types).map(({ label, types }) => label + types.length)).toEqual([
    '有氧（心肺）运动2',
    '力量（抗阻）练习1',
    '球类运动1',
    '其他运动1',
  ])
  expect(['tn-icon-fire', 'tn-icon-moon', '', '/a.png', '🏓'].map(getDisplayIcon)).toEqual(['🔥', '🏃', '🏃', '/a.png', '🏓'])
})
