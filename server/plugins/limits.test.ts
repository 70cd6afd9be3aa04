import { readdirSync } from 'node:fs'
import { type Socket, connect } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import type { Kinds } from '../../model/kinds'
import type { Call, Reading } from '../call'
import type { House } from '../house'
import { sql } from '../store'
import { openTestHouse } from '../testHouse'
import { nextTurn } from '../turns'

async function openServer(parts?: Partial<House>) {
  const t = await openTestHouse(parts)
  const { port } = new URL(await t.app.listen({ port: 0, host: '127.0.0.1' }))
  const sockets: Socket[] = []
  onTestFinished(async () => {
    for (const socket of sockets) socket.destroy()
    // The server doesn't read from waiting connections, so it can't notice that they are gone.
    t.app.server.closeAllConnections()
    await t.close()
  })
  function send(text: string) {
    const socket = connect(Number(port), '127.0.0.1').on('error', () => {})
    socket.write(text)
    sockets.push(socket)
    return socket
  }
  /** All servers in this process share the kinds. */
  function serveBy(kind: keyof Kinds, end: string, handler: (call: Call) => unknown) {
    const { handlers } = t.house.kind(kind)
    const usual = handlers[end]!
    handlers[end] = handler
    onTestFinished(() => void (handlers[end] = usual))
  }
  return { t, send, sockets, serveBy }
}

const get = (path: string, token = '') => `GET /prod-api/modules/${path} HTTP/1.1\r\nhost: a\r\ntoken: ${token}\r\n\r\n`
function post(path: string, token: string, body: string) {
  const head = `POST /prod-api/modules/${path} HTTP/1.1\r\nhost: a\r\ntoken: ${token}\r\ncontent-type: application/json\r\n`
  return `${head}content-length: ${body.length}\r\n\r\n${body}`
}

const fileHead = '--x\r\ncontent-disposition: form-data; name="file"; filename="a.jpg"\r\ncontent-type: image/jpeg\r\n\r\n'
const beginUpload = (token: string) =>
  `POST /prod-api/common/upload HTTP/1.1\r\nhost: a\r\ntoken: ${token}\r\ncontent-type: multipart/form-data; boundary=x\r\ncontent-length: 9999\r\n\r\n${fileHead}`

test('accounts that start endless uploads only delay their own uploads', async () => {
  const { t, send, sockets } = await openServer()
  const [hostile, other] = [[t.account(), t.account()], t.account()]
  for (let i = 0; i < 40; i++) send(beginUpload(hostile[i % 2]!.token) + 'a'.repeat(1000))
  const begun = () => readdirSync(join(t.house.settings.dataDir, 'profile/unfinished')).length
  await expect.poll(begun, { timeout: 10_000 }).toBe(16)
  for (const { token } of [other, ...hostile]) expect((await t.call('listLink', {}, { token })).code).toBe(200)
  expect(begun()).toBe(16)
  for (const socket of sockets) socket.destroy()
  await expect.poll(begun, { timeout: 10_000 }).toBe(0)
})

test('a hundred phones behind one address are all served, and no slow upload is interrupted', async () => {
  const { t, send } = await openServer()
  const upload = send(beginUpload(t.account().token))
  let answered = 0
  for (let phone = 0; phone < 100; phone++) {
    const { token } = t.account()
    for (let i = 0; i < 6; i++) send(get('link/appList', token)).once('data', () => answered++)
  }
  await expect.poll(() => answered, { timeout: 30_000 }).toBe(600)
  expect(upload.destroyed).toBe(false)
})

test.each([
  ['a user who sends requests', 8, (token: string) => get('link/appList', token)],
  ['a user who sends long texts', 2, (token: string) => post('userView/getView', token, JSON.stringify({ time: ' '.repeat(300_000) }))],
])('%s and disconnects again and again has at most %i requests running', async (_title, most, request) => {
  const { t, send, serveBy } = await openServer()
  const { token } = t.account()
  const underWay: (() => void)[] = []
  const wait = () => new Promise<void>((end) => underWay.push(end))
  serveBy('link', 'appList', wait)
  serveBy('userView', 'getView', wait)
  const askOften = () => Array.from({ length: 10 }, () => send(request(token)))

  const gone = askOften()
  await expect.poll(() => underWay.length).toBe(most)
  for (const socket of gone) socket.destroy()
  askOften()
  await new Promise((done) => setTimeout(done, 200))
  expect(underWay.length).toBe(most)
  for (const end of underWay.splice(0)) end()
  await expect.poll(() => underWay.length).toBe(most)
  for (const end of underWay) end()
})

test.each([
  ['several requests without waiting for replies', (token: string) => get('link/appList', token).repeat(5)],
  ['only the beginning of an upload', beginUpload],
])('a user who sends %s and disconnects, again and again, is still served afterwards', async (_title, text) => {
  const { t, send } = await openServer()
  const { token } = t.account()
  for (let i = 0; i < 10; i++) {
    const socket = send(text(token))
    await new Promise((done) => socket.write('', done))
    socket.destroy()
  }
  expect((await t.call('listLink', {}, { token })).code).toBe(200)
})

test('if somebody sends hundreds of requests without waiting for a reply, only the first one is read', async () => {
  const { t, send } = await openServer()
  let read = 0
  t.app.server.on('request', () => read++)
  await new Promise((done) => send(get('icon/appList').repeat(500)).once('close', done))
  expect(read).toBe(1)
})

test('strangers who send endless requests only delay themselves', async () => {
  const { t, send } = await openServer()
  let answered = 0
  for (let i = 0; i < 300; i++) send(get('icon/appList')).once('data', () => answered++)
  await expect.poll(() => answered).toBeGreaterThan(0)
  await new Promise((done) => send(get('link/appList', t.account().token)).once('data', done))
  expect(answered).toBeLessThan(100)
  await expect.poll(() => answered, { timeout: 20_000 }).toBe(300)
})

test("many users waiting for a slow mail server don't prevent others at their address from signing in", async () => {
  let asked = 0
  const { send } = await openServer({ mailer: () => new Promise(() => asked++) })
  for (let pupil = 0; pupil < 100; pupil++) send(get(`serviceUser/getMailCode?mail=pupil${pupil}@example.cn`))
  await expect.poll(() => asked, { timeout: 10_000 }).toBe(100)
  const signIn = post('serviceUser/loginMail', '', JSON.stringify({ mail: 'teacher@example.cn', password: 'abc123' }))
  const reply = await new Promise((done) => send(signIn).once('data', done))
  expect(String(reply)).toContain('邮箱或密码错误')
})

test('an account has one long list in memory at a time, and short requests are served in the meantime', async () => {
  const { t, send, serveBy } = await openServer()
  const { token, id } = t.account()
  const rows = sql`WITH RECURSIVE "count"("n") AS (SELECT 1 UNION ALL SELECT "n" + 1 FROM "count" WHERE "n" < 10000) SELECT ${id}, "n" FROM "count"`
  t.house.store.run(sql`INSERT INTO "link" ("userId", "url") ${rows}`)
  const underWay: (() => void)[] = []
  serveBy('link', 'appList', async (call) => {
    await t.house.kind('link').rows(call as Reading)
    return new Promise<void>((end) => underWay.push(end))
  })
  const ask = () => send(get('link/appList', token))
  ask()
  await expect.poll(() => underWay.length).toBe(1)
  const waiting = ask()
  ask()
  expect((await t.call('listMemo', {}, { token })).code).toBe(200)
  await new Promise((done) => setTimeout(done, 200))
  expect(underWay.length).toBe(1)
  // A user who goes away while waiting doesn't delay anybody else.
  waiting.destroy()
  for (let i = 0; i < 2; i++) {
    await expect.poll(() => underWay.length).toBe(1)
    underWay.pop()!()
  }
})

test('accounts take turns, however much work one of them has', async () => {
  const { t, serveBy } = await openServer()
  const [busy, other] = [t.account(), t.account()]
  const AT_ONCE = 50
  let turns = 0
  const over = new AbortController()
  async function work() {
    for (; !over.signal.aborted; turns++) {
      await nextTurn()
      // Without this, hundreds of turns would fit into the time in which a slow disk stores a memo.
      const end = performance.now() + 2
      while (performance.now() < end);
    }
  }
  serveBy('link', 'appList', async () => void (await Promise.all(Array.from({ length: AT_ONCE }, work))))
  serveBy('memo', 'appList', async () => {
    for (let i = 0; i < 5; i++) await nextTurn()
  })
  const own = t.call('listLink', {}, busy)
  await expect.poll(() => turns).toBeGreaterThan(AT_ONCE)
  for (const [name, data] of [
    ['listMemo', {}],
    ['updateMemo', { content: '长'.repeat(100_000) }],
  ] as const) {
    const before = turns
    expect((await t.call(name, data, other)).code).toBe(200)
    expect(turns - before, name).toBeLessThan(AT_ONCE)
  }
  over.abort()
  await own
})
