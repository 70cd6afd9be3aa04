import { expect, test } from 'vitest'
import { onItsDay, secondsSlept } from './sleep'

/** "14 23:00" stands for that time in March 2026. */
const span = (text: string) => {
  const [startTime, endTime] = text.split(' – ').map((time) => `2026-03-${time}`) as [string, string]
  return { startTime, endTime }
}

test.each([
  ['a night', '14 23:00 – 15 07:00', 'start 00:20', '15 00:20 – 15 07:00'],
  ['a night', '15 00:20 – 15 07:00', 'start 23:40', '14 23:40 – 15 07:00'],
  ['a night', '14 23:00 – 14 23:40', 'end 07:20', '15 07:20'],
  ['a nap whose timer ran on', '14 20:00 – 15 07:00', 'end 21:00', '14 21:00'],
  ['a nap whose timer ran on', '13 13:00 – 14 10:30', 'end 14:00', '13 14:00'],
  ['a timer that ran for a day', '13 22:00 – 14 22:05', 'start 21:45', '13 21:45 – 14 22:05'],
  ['a nap that began too late', '14 13:00 – 14 14:00', 'start 14:30', '14 14:30 – 14 14:00'],
  ["today's nap, new", '14 08:30 – 15 07:00', 'end 10:00', '15 08:30 – 15 10:00'],
  ["today's nap, new", '14 23:00 – 15 10:00', 'start 08:30', '15 08:30 – 15 10:00'],
  ["yesterday's nap, new", '14 18:30 – 15 07:00', 'end 19:30', '14 18:30 – 14 19:30'],
  ['an earlier nap, new', '10 13:00 – 11 07:00', 'end 14:00', '10 13:00 – 10 14:00'],
  ['a night on a chosen evening', '14 00:20 – 14 07:00', 'start 23:40', '14 23:40 – 15 07:00'],
  ['a night on a chosen evening', '13 23:00 – 14 07:00', 'start 00:20', '14 00:20 – 14 07:00'],
])('%s, %s, with its %s', (kind, from, change, to) => {
  const [end, clock] = change.split(' ') as ['start' | 'end', string]
  const before = span(from)
  const changed = { ...before, [`${end}Time`]: `${before[`${end}Time`].slice(0, 10)} ${clock}` }
  const suggested = kind.endsWith('new') ? '2026-03-14' : undefined
  const chosen = kind.includes('chosen') ? before.startTime.slice(0, 10) : undefined
  const after = onItsDay(changed, `${end}Time`, secondsSlept(before), '2026-03-15 12:00:00', suggested, chosen)
  expect(after).toEqual(span(to.includes('–') ? to : `${from.split(' – ')[0]} – ${to}`))
})
