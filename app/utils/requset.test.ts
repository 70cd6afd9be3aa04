/*
 * Checks under which request id a repeated tap is sent. `tap` sends one update for an object on
 * the screen through a stubbed `fetch` and returns the `requestId` header, so the test can compare
 * ids after lost, failed and answered requests.
 */
import { expect, test, vi } from 'vitest'
import { $api } from './api'
import { requestIdOf } from './requestIds'

vi.mock('@/shell/storage', () => ({ storage: { getSync: () => ({ accessToken: 't' }) } }))
vi.mock('@/shell/notice', () => ({}))
vi.mock('@/shell/connection', () => ({ noteReply: () => {} }))
vi.mock('@/shell/router', () => ({}))
vi.spyOn(console, 'error').mockImplementation(() => {})

const lost = () => Promise.reject(new TypeError('lost'))
const answered = async () => Response.json({ code: 200 })

/** Taps on what the user sees, and answers the id under which that was sent. */
async function tap(seen: object, reply: () => Promise<Response>) {
  const fetch = vi.fn((_url: string, _options: { headers: Record<string, string> }) => reply())
  vi.stubGlobal('fetch', fetch)
  await $api.updateGoodsLog({ goodsId: 1, num: 1, ...requestIdOf(seen) })
  return fetch.mock.calls[0]![1].headers.requestId
}

test('a tap without an answer is the same when it comes again, until it is answered or the list was read anew', async () => {
  const row = {}
  const first = await tap(row, lost)
  // A 504 counts as no answer, so the id has to last for the next tap.
  expect(await tap(row, async () => new Response('', { status: 504 }))).toBe(first)
  // An equal but new object stands for a list that was read anew.
  expect(await tap({}, answered)).not.toBe(first)
  expect(await tap(row, answered)).toBe(first)
  expect(await tap(row, answered)).not.toBe(first)
})
