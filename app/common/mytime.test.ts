import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

vi.mock('@/shell/system', () => ({ system: { platform: 'browser' } }))
const { system } = (await import('@/shell/system')) as unknown as { system: { platform: string } }
const time = await import('./mytime')

beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 1, 28, 23, 59) }))
afterEach(() => void vi.useRealTimers())

describe('date texts', () => {
  const matter = (matterRepeat?: object) => ({ startTime: '2024-05-06 10:00:00', matterRepeat })
  test.each([
    [() => time.getWeek('2024-05-06'), '周一'],
    [() => time.getWeek('2024-5-5 08:00:00'), '周日'],
    [() => time.getWeek('soon'), ''],
    [() => time.getWeekChar('{"repeatTime":"1,3,0"}'), '每周一、三、日'],
    [() => time.getWeekChar('{"repeatTime":"8,1"}'), '每周一'],
    [() => time.getWeekChar('{"repeatTime":""}'), '每周'],
    [() => time.getWeekByCalendar('0'), 'SU'],
    [() => time.getWeekByCalendar(7), ''],
    [() => time.getDayMatterByFour(matter()), '不重复 2024/05/06'],
    [() => time.getDayMatterByFour({ startTime: '2024-05-06 ', matterRepeat: {} }), '不重复 2024/05/06'],
    [() => time.getDayMatter(JSON.stringify(matter({ type: 2, repeatWeeks: '2,3,4,5,6' }))), '每周一、二、三、四、五'],
    [() => time.getDayMatterByFour(matter({ type: '2', repeatWeeks: '1,3' })), '每周日、二'],
    [() => time.getDayMatterByFour(matter({ type: 3, repeatMonths: '1,15' })), '每月1号、15号'],
    [() => time.getDayMatterByFour(matter({ type: 4, repeatYear: '05-01,10-01' })), '每年05-01、10-01'],
    [() => time.getDayMatterByFour(matter({ type: 5 })), '(工作日)'],
    [() => time.getDayTarget('{"startTime":"2024-5-6","endTime":"2024-06-01"}'), '2024/05/06~2024/06/01'],
    [() => time.getDayEvent('{"time":"2024-10-01","remark":"3"}'), '2024/10/01 (每年重复提醒)'],
    [() => time.getDayEvent('{"time":"2024-10-01"}'), '2024/10/01 '],
    [() => time.getDaySchedule('{"startTime":"08:00:00","endTime":"09:45:00"}'), '08:00-09:45'],
    [() => time.getDaySchedule('null'), ''],
    [() => time.getCountDownDayChar(0, '2024-03-01'), ''],
    [() => time.getCountDownDayChar(12), '已经'],
    [() => time.getCountDownDayChar(12, '2024-03-01'), '还有'],
  ])('%s gives %j', (make, text) => expect(make()).toBe(text))

  test('iOS shows the start of a matter unchanged', () => {
    system.platform = 'ios'
    expect(time.getDayMatterByFour(matter())).toBe('不重复 2024-05-06 10:00:00')
    system.platform = 'browser'
  })
})

test('the days from now are calendar days, at any hour and across a clock change', () => {
  const days = ['2024-02-27', '2024-02-28', '2024-02-29', '2024-03-01', '2024-03-11']
  expect(days.map(time.calculateReminderDays)).toEqual([-1, 0, 1, 2, 12])
  vi.setSystemTime(new Date(2024, 1, 28, 0, 0))
  expect(days.map(time.calculateReminderDays)).toEqual([-1, 0, 1, 2, 12])
})

test('comparisons', () => {
  expect([
    time.compareDate('2024-05-06', '2024-05-07'),
    time.compareDate('2024-05-06', '2024-05-06'),
    time.compareDate('?', '2024-05-06'),
  ]).toEqual([1, 0, 0])
  expect(['2024-02-27 23:59:59', '2024-02-28 00:00:00', '2024-02-29', '?'].map(time.compareDayToNow)).toEqual([0, 1, 1, 1])
})
