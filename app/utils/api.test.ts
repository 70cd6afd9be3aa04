import { GONE } from '@model/refusal'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { events } from '@/shell/events'
import { $api, withoutReminders, writesSoFar } from './api'

vi.mock('@/shell/storage', () => ({ storage: { getSync: () => ({ accessToken: 't' }) } }))
vi.mock('@/shell/notice', () => ({}))
vi.mock('@/shell/connection', () => ({ noteReply: () => {} }))
vi.mock('@/shell/router', () => ({}))
vi.spyOn(console, 'error').mockImplementation(() => {})
vi.stubGlobal('navigator', { onLine: true })
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const lost = () => Promise.reject(new TypeError('lost'))
const gateway = async () => new Response('', { status: 504 })
const answered = async () => Response.json({ code: 200 })

/** Moves goods, with one of these replies for each request. Returns the result, and the request ids that were sent. */
async function move(num: number, ...replies: (() => Promise<Response>)[]) {
  const fetch = vi.fn((_url: string, _options: { headers: Record<string, string> }) => replies.shift()!())
  vi.stubGlobal('fetch', fetch)
  const reply = $api.updateGoodsLog({ goodsId: 1, num })
  await vi.runAllTimersAsync()
  return { code: (await reply).code, names: fetch.mock.calls.map(([, { headers }]) => headers.requestId) }
}

test('if the reply to a write gets lost, the write is repeated with the same request id until there is a reply', async () => {
  const { code, names } = await move(1, lost, gateway, answered)
  expect(code).toBe(200)
  expect(names).toHaveLength(3)
  expect(new Set(names).size).toBe(1)
  expect((await move(1, answered)).names).not.toContain(names[0])
})

test('if its result stays unknown, the same action of the user gets the same id again', async () => {
  const { code, names } = await move(1, lost, lost, lost, lost)
  expect(code).toBe(-1)
  expect((await move(1, answered)).names).toEqual([names[0]])
  expect((await move(1, answered)).names).not.toContain(names[0])
})

test.each([
  ['another with the same goods', () => move(2, answered)],
  ['the screen shows whether it was done', () => events.emit('upToDate', { writes: writesSoFar(), visit: '' })],
])('after %s it gets a new id', async (_, pass) => {
  const { names } = await move(1, lost, lost, lost, lost)
  await pass()
  expect((await move(1, answered)).names).not.toContain(names[0])
})

test('if what was added without a reply has been deleted since, the same tap adds it again', async () => {
  const first = await move(1, lost, lost, lost, lost)
  const { code, names } = await move(1, async () => Response.json({ code: 500, msg: GONE }), answered)
  expect([code, names]).toEqual([200, [first.names[0], expect.not.stringMatching(first.names[0]!)]])
})

test("what the screen doesn't show keeps its id until there is a reply or such a record is deleted, and an exchange for five minutes", async () => {
  const names: string[] = []
  async function send(write: () => Promise<unknown>, reply: () => Promise<Response>) {
    vi.stubGlobal('fetch', (_url: string, { headers }: { headers: Record<string, string> }) => {
      names.push(headers.requestId!)
      return reply()
    })
    const sent = write()
    await vi.runAllTimersAsync()
    await sent
    events.emit('upToDate', { writes: writesSoFar(), visit: '' })
  }
  const copy = () => withoutReminders.copyScheduleCopy({ fromDay: '2026-03-14', toDay: '2026-03-20' } as never)
  const remove = () => withoutReminders.deleteSchedule({ type: 2, scheduleId: 7 } as never)
  await send(copy, lost)
  await send(copy, answered)
  expect(new Set(names).size).toBe(1)
  await send(copy, lost)
  expect(new Set(names).size).toBe(2)
  await send(remove, answered)
  await send(copy, answered)
  expect(new Set(names).size).toBe(4)
  const exchange = () => $api.appExchange({ goodsId: 1 } as never)
  await send(exchange, lost)
  vi.advanceTimersByTime(4 * 60_000)
  await send(exchange, lost)
  expect(new Set(names).size).toBe(5)
  vi.advanceTimersByTime(6 * 60_000)
  await send(exchange, answered)
  expect(new Set(names).size).toBe(6)
})

test('a choice between two others is made again, though nobody knows whether the first was stored', async () => {
  const names: string[] = []
  async function choose(id: number, reply: () => Promise<Response>) {
    vi.stubGlobal('fetch', (_url: string, { headers }: { headers: Record<string, string> }) => {
      names.push(headers.requestId!)
      return reply()
    })
    const chosen = $api.setBillBookDefault({ id, userId: 1 })
    await vi.runAllTimersAsync()
    await chosen
  }
  await choose(1, lost)
  await choose(2, answered)
  await choose(1, answered)
  expect(names.slice(0, -1)).not.toContain(names.at(-1))
})

test('a second one that starts while the first is running gets its own id', async () => {
  const names: string[] = []
  vi.stubGlobal('fetch', async (_url: string, { headers }: { headers: Record<string, string> }) => {
    names.push(headers.requestId!)
    return answered()
  })
  await Promise.all([$api.updateGoodsLog({ goodsId: 1, num: 1 }), $api.updateGoodsLog({ goodsId: 1, num: 1 })])
  expect(new Set(names).size).toBe(2)
})

test('a large file arrives as long as it moves, and is given up when it stands still', async () => {
  /** Sends a part of the file after each of these times. */
  async function load(...pauses: number[]) {
    vi.stubGlobal('fetch', async (_url: string, { signal }: { signal: AbortSignal }) => {
      const content = new ReadableStream({
        start: (parts) => signal.addEventListener('abort', () => parts.error(signal.reason)),
        async pull(parts) {
          const ms = pauses.shift()
          if (!ms) return parts.close()
          await new Promise((done) => setTimeout(done, ms))
          if (!signal.aborted) parts.enqueue(new TextEncoder().encode('PK'))
        },
      })
      return new Response(content)
    })
    const reply = $api.exportWordDiary({ ids: '1' })
    await vi.runAllTimersAsync()
    return (await reply).code
  }
  expect(await load(50_000, 50_000, 50_000)).toBe(200)
  expect(await load(50_000, 70_000)).toBe(-1)
})
