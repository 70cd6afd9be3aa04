import { expect, test } from 'vitest'
import { firstDay, passes } from './filter'

test.each([
  ['week', '2026-03-14', '2026-03-07'],
  ['month', '2026-03-31', '2026-02-28'],
  ['year', '2024-02-29', '2023-02-28'],
  ['all', '2026-03-14', ''],
] as const)('the last %s on %s begins on %s', (time, today, first) => expect(firstDay(time, today)).toBe(first))

test('entries for tomorrow are in every period, and pictures decide the type', () => {
  const diary = { day: '2026-03-15', picture: '/a.jpg' }
  expect(passes({ time: 'week', type: 'image' }, diary, '2026-03-14')).toBe(true)
  expect(passes({ time: 'all', type: 'text' }, diary, '2026-03-14')).toBe(false)
  expect(passes({ time: 'week', type: 'all' }, { day: '2026-03-06', picture: '' }, '2026-03-14')).toBe(false)
})
