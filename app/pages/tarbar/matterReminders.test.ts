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
