import { beforeEach, expect, test, vi } from 'vitest'
import { $api } from './api'

const { topScreen } = vi.hoisted(() => ({ topScreen: { value: { key: 'form' } } }))

vi.mock('@/shell/storage', () => ({ storage: { getSync: () => ({ accessToken: 't' }) } }))
vi.mock('@/shell/notice', () => ({}))
vi.mock('@/shell/connection', () => ({ isOutOfReach: { value: false }, noteReply: () => {} }))
vi.mock('@/shell/router', () => ({ topScreen }))
vi.spyOn(console, 'error').mockImplementation(() => {})

const notes = new Map<string, string>()
vi.stubGlobal('sessionStorage', {
  getItem: (key: string) => notes.get(key) ?? null,
  setItem: (key: string, value: string) => notes.set(key, value),
  removeItem: (key: string) => notes.delete(key),
})
beforeEach(() => {
  notes.clear()
  topScreen.value.key = 'form'
})

const lost = () => Promise.reject(new TypeError('lost'))
const answered = async () => Response.json({ code: 200 })
const pin = () => $api.updateLink({ id: 1, isTop: 1 })
const unpin = () => $api.updateLink({ id: 1, isTop: 0 })

async function idOf(send: () => Promise<unknown>, reply: () => Promise<Response>) {
  const fetch = vi.fn((_url: string, _options: { headers: Record<string, string> }) => reply())
  vi.stubGlobal('fetch', fetch)
  await send()
  return fetch.mock.calls[0]![1].headers.requestId
}

test.each([
  ['a list that is posted', () => $api.listSchedule(), answered, true],
  ['the same save, refused by a proxy', pin, async () => new Response('', { status: 504 }), true],
  ['the same save, answered', pin, answered, false],
  ['another save', unpin, answered, false],
  ['another save, lost too', unpin, lost, false],
  ['a delete that is got', () => $api.deleteBillBook({}, 1), answered, false],
  ['a diary that was waiting for a connection', () => $api.updateDiary({ requestId: 'its own' } as object), answered, true],
])('the id of a lost save, after %s', async (_title, between, reply, isKept) => {
  const first = await idOf(pin, lost)
  await idOf(between, reply)
  expect((await idOf(pin, answered)) === first).toBe(isKept)
})

test('a lost save keeps its id over a reload of its screen, and whoever opens the form once more means another record', async () => {
  const drink = () => $api.updateDrinkLog({ capacity: 200, time: '2026-03-14' })
  const first = await idOf(drink, lost)
  vi.resetModules()
  const reloaded = (await import('./api')).$api
  expect(await idOf(() => reloaded.updateDrinkLog({ capacity: 200, time: '2026-03-14' }), lost)).toBe(first)
  topScreen.value.key = 'the form once more'
  expect(await idOf(drink, answered)).not.toBe(first)
})
