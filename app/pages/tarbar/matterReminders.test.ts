import { expect, test, vi } from 'vitest'

vi.mock('@/utils/reminders', () => ({ remindersOf: () => ({}) }))
const { ringsOf } = await import('./matterReminders')

const matter = { userId: 7, title: '浇花', startTime: '2026-03-14 09:30:00', warnTime: '09:30:00', endTime: '' }

test('a matter with a reminder time rings according to its rule', () => {
  const matterRepeat = { type: 2, repeatWeeks: '2,4,1' } as const
  expect(ringsOf({ ...matter, matterRepeat })).toEqual([
    { day: '2026-03-14', times: ['09:30:00'], repeat: { each: 'week', days: [1, 3, 0] }, until: '' },
  ])
  expect(ringsOf({ ...matter, matterRepeat, warnTime: '' })).toEqual([])
})

test.each([
  ['2026-03-10 12:00:00', '2026-03-14'],
  ['2026-03-16 08:00:00', '2026-03-16'],
  ['2026-03-16 12:00:00', '2026-03-17'],
])('a matter for several days that was added at %s rings on %s', (createTime, day) => {
  expect(ringsOf({ ...matter, matterRepeat: null, endTime: '2026-03-20', createTime })).toMatchObject([{ day, repeat: { each: 'once' } }])
})
