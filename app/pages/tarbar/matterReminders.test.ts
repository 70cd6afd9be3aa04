import type { MatterRepeat } from '@model/books/tarbar/matter'
import { expect, test } from 'vitest'
import { remindedOf } from './matterReminders'

const matter = { userId: 7, title: '浇花', startTime: '2026-03-14 09:30:00', warnTime: '09:30:00', endTime: '' }

test.each<[string, MatterRepeat, string[], repeatType: number, repeatTime: string]>([
  ['once', { type: 0, repeatDays: '2026-03-14' }, [''], 0, '2026-03-14'],
  ['on week days', { type: 2, repeatWeeks: '2,4,1' }, ['FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE,SU'], 2, '2,4,1'],
  [
    // One event for each date: together they would ring on 1 March and 8 October, too.
    'on dates of the year',
    { type: 4, repeatYear: '03-08,10-01' },
    ['FREQ=YEARLY;BYMONTH=3;BYMONTHDAY=8', 'FREQ=YEARLY;BYMONTH=10;BYMONTHDAY=1'],
    5,
    '03-08,10-01',
  ],
])('rings %s', (_title, matterRepeat, rules, repeatType, repeatTime) => {
  expect(remindedOf({ ...matter, matterRepeat }).series).toMatchObject([{ day: '2026-03-14', rules, repeatType, repeatTime }])
  expect(remindedOf({ ...matter, matterRepeat, warnTime: '' }).series).toEqual([])
})
