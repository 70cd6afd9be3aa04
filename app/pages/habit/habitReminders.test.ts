import { rrules } from '@model/repeat'
import { expect, test, vi } from 'vitest'
import { ringsOf } from './habitReminders'

// This is a Saturday.
vi.mock('@/shell/clock', () => ({ clock: { today: () => '2026-03-14' } }))
vi.mock('@/utils/api', () => ({}))
vi.mock('@/utils/reminders', () => ({ remindersOf: () => ({}) }))

test.each([
  [0, '1,3,0', undefined, '2026-03-15', 'FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE,SU'],
  [1, '3', undefined, '2026-03-14', 'FREQ=DAILY;INTERVAL=3'],
  [1, '3', '3', '2026-03-16', 'FREQ=DAILY;INTERVAL=3'],
  [1, '3', '10', '2026-03-14', 'FREQ=DAILY;INTERVAL=3'],
  [3, '1,31', '3', '2026-03-31', 'FREQ=MONTHLY;BYMONTHDAY=1,31'],
] as const)('rule %i with %s, yesterday still an interval of %s, rings from %s', (repeatType, repeatTime, before, day, rule) => {
  const versions = before && [{ from: '2026-03-13', repeatType: 1 as const, repeatTime: before, repeatNum: 1, status: 0 as const }]
  const [series] = ringsOf({ userId: 1, name: '早起', warnTime: '07:00,21:30', repeatType, repeatTime, versions })
  expect(series).toMatchObject({ day, times: ['07:00', '21:30'] })
  expect(rrules(series!.repeat!)).toEqual([rule])
})
