import { monthGrid } from '@model/monthGrid'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { calendarDay } from './calendarDay'

vi.stubGlobal('document', new EventTarget())
beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 2, 14, 12) }))
afterEach(() => vi.useRealTimers())

test('the events for taps and swipes, in order', () => {
  const heard: string[] = []
  const hear = (event: string) => (day: string) => void heard.push(`${event} ${day}`)
  const chosen = ref('')
  const { active, month, tap, turn } = calendarDay(chosen, { change: hear('change'), monthChange: hear('month'), tap: hear('tap') })
  const cell = (date: string) => monthGrid(month.value).find((cell) => cell.date === date)!
  const after = (act: () => void) => {
    act()
    return heard.splice(0)
  }

  expect(active.value).toBe('2026-03-14')
  expect(after(() => tap(cell('2026-03-14')))).toEqual(['tap 2026-03-14'])
  expect(after(() => tap(cell('2026-03-20')))).toEqual(['change 2026-03-20', 'tap 2026-03-20'])
  expect(after(() => tap(cell('2026-04-01')))).toEqual([])
  expect(after(() => turn(-1))).toEqual(['change 2026-02-01', 'month 2026-02-01'])
  // Back in the current month, today is chosen instead of the 1st.
  expect(after(() => turn(1))).toEqual(['change 2026-03-14', 'month 2026-03-14'])
  // If the page itself chooses a day, the calendar moves to its month without an event.
  expect(after(() => (chosen.value = '2024-02-29'))).toEqual([])
  expect(month.value).toBe('2024-02')
  expect(after(() => turn(1))).toEqual(['change 2024-03-01', 'month 2024-03-01'])
  // After midnight the new day counts as today.
  vi.setSystemTime(new Date(2026, 3, 1, 0, 5))
  chosen.value = '2026-03-31'
  expect(after(() => turn(1))).toEqual(['change 2026-04-01', 'month 2026-04-01'])
})
