import { expect, test } from 'vitest'
import { SAMPLE_ROSTER, isInUse, shiftComplaint, withDay, withRow, withoutPerson } from './work'

const date = '2026-01-31'
const staff = { id: 1, date, staffName: '赵六', department: '销售部', shiftType: 1, startTime: '08:00', endTime: '16:00' }
const [first, second] = [
  { userId: 1, date, shiftId: 2 },
  { userId: 2, date, shiftId: 3 },
]
const schedules = [first, staff, second]

test("day entries and staff entries don't affect each other, even with the same ids", () => {
  expect(withDay(schedules, 1, date, 4)).toEqual([{ ...first, shiftId: 4 }, staff, second])
  expect(withDay(schedules, 1, date)).toEqual([staff, second])
  expect(withoutPerson({ ...SAMPLE_ROSTER, schedules }, 1).schedules).toEqual([staff, second])
  expect([1, 2].map((id) => isInUse({ ...SAMPLE_ROSTER, schedules }, id))).toEqual([false, true])
  expect(withRow(schedules, { ...staff, staffName: '孙七' }, new Date(0))).toEqual([first, { ...staff, staffName: '孙七' }, second])
  // The clock was set back.
  expect(withRow(schedules, { ...staff, id: 0 }, new Date(1))).toEqual([...schedules, { ...staff, id: 2 }])
})

test.each([
  [{ name: ' ', type: '' }, '请输入班次名称'],
  [{ type: ' ' }, '请输入班次类型标识'],
  [{ startTime: '8:00' }, '开始时间格式错误'],
  [{ endTime: '24:00' }, '结束时间格式错误'],
  [{ type: '大 夜', startTime: '23:59', endTime: '' }, undefined],
])('a shift with %o', (change, complaint) => expect(shiftComplaint({ ...SAMPLE_ROSTER.shifts[0]!, ...change })).toBe(complaint))
