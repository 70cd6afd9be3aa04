import { beforeEach, expect, test, vi } from 'vitest'
import { clock } from './clock'
import { globalData } from './globalData'
import { keepLock, lockAtStart, lockOnHide, lockOnShow, unlock } from './lock'
import { asInternalAction } from './pictures'
import { storage } from './storage'

vi.mock('./permissions', () => ({}))
vi.mock('./dialogs', () => ({}))
vi.mock('./connection', () => ({}))
vi.mock('./system', () => ({ system: {} }))

const START = new Date('2026-03-14T09:30:00+08:00').getTime()
let now = START
clock.now = () => new Date(now)

const kept = new Map<string, string>()
const page = new EventTarget()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => kept.get(key) ?? null,
  setItem: (key: string, value: string) => kept.set(key, value),
  removeItem: (key: string) => kept.delete(key),
})
vi.stubGlobal('document', { activeElement: null })
vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
vi.stubGlobal('removeEventListener', page.removeEventListener.bind(page))

beforeEach(async () => {
  kept.clear()
  now = START
  unlock()
  await keepLock(true, '1234')
})

function leaveFor(seconds: number) {
  lockOnHide()
  now += seconds * 1000
  lockOnShow()
  return globalData.isLocked
}

test.each([
  { delay: 0, open: [], locked: [0, 1, 86_400] },
  { delay: 60, open: [0, 59], locked: [60, 86_400] },
  { delay: 300, open: [60, 299], locked: [300] },
  { delay: 900, open: [300, 899], locked: [900] },
  { delay: -1, open: [0, 900, 86_400], locked: [] },
  { delay: undefined, open: [], locked: [0] },
  { delay: 'soon', open: [], locked: [0] },
])('with a delay of $delay, the app stays open after $open s and locks after $locked s', async ({ delay, open, locked }) => {
  if (delay !== undefined) storage.setSync('app_lock_delay', delay as number)
  for (const seconds of open) expect(leaveFor(seconds), `${seconds}`).toBe(false)
  for (const seconds of locked) {
    expect(leaveFor(seconds), `${seconds}`).toBe(true)
    // Another absence doesn't unlock it, whether short or long.
    expect(leaveFor(1)).toBe(true)
    unlock()
  }
  await lockAtStart()
  expect(globalData.isLocked).toBe(true)
  await keepLock(false)
  expect(globalData.isLocked).toBe(false)
  expect(leaveFor(86_400)).toBe(false)
})

test("the phone's own picker doesn't lock the app, and the exception ends with it", async () => {
  await asInternalAction(async () => expect(leaveFor(30)).toBe(false))
  expect(leaveFor(1)).toBe(true)
  unlock()
  // The picker was cancelled without ever covering the app.
  await asInternalAction(async () => {})
  expect(leaveFor(1)).toBe(true)
  unlock()
  // Some browsers don't report that a picker was cancelled.
  void asInternalAction(() => new Promise(() => {}))
  page.dispatchEvent(new Event('pointerdown'))
  expect(leaveFor(1)).toBe(true)
  unlock()
  // The time in the background before the picker opened isn't added.
  storage.setSync('app_lock_delay', 60)
  expect(leaveFor(50)).toBe(false)
  await asInternalAction(async () => expect(leaveFor(50)).toBe(false))
})

test.each([
  [0, 299, false],
  [0, 300, true],
  [60, 8 * 3600, true],
  [900, 899, false],
  [-1, 8 * 3600, false],
])('with a delay of %i, a picker that stays open for %i s locks the app: %s', async (delay, seconds, locks) => {
  storage.setSync('app_lock_delay', delay)
  await asInternalAction(async () => expect(leaveFor(seconds)).toBe(locks))
})

test('an unencrypted PIN is replaced by its hash at the next start', async () => {
  storage.setSync('app_lock_password', '987654')
  await lockAtStart()
  expect(globalData.isLocked).toBe(true)
  expect([...kept.values()].join()).not.toContain('987654')
  expect(storage.getSync('app_lock_password')).toMatchObject({ length: 6, hash: expect.stringMatching(/^[\da-f]{64}$/) })
})
