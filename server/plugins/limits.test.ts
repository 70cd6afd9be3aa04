import { readdirSync } from 'node:fs'
import { type Socket, connect } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import type { Reading } from '../call'
import { sql } from '../store'
import { openTestHouse } from '../testHouse'

async function openServer() {
  const t = await openTestHouse()
  const { port } = new URL(await t.app.listen({ port: 0, host: '127.0.0.1' }))
  const sockets: Socket[] = []
  onTestFinished(async () => {
    for (const socket of sockets) socket.destroy()
    await t.close()
  })
  function send(text: string) {
    const socket = connect(Number(port), '127.0.0.1').on('error', () => {})
    socket.write(text)
    sockets.push(socket)
    return socket
  }
  return { t, send, sockets }
}

const fileHead = '--x\r\ncontent-disposition: form-data; name="file"; filename="a.jpg"\r\ncontent-type: image/jpeg\r\n\r\n'
const beginUpload = (token: string) =>
  `POST /prod-api/common/upload HTTP/1.1\r\nhost: a\r\ntoken: ${token}\r\ncontent-type: multipart/form-data; boundary=x\r\ncontent-length: 9999\r\n\r\n${fileHead}`

test('accounts that begin uploads without end wait for themselves, and nobody else at their address does', async () => {
  const { t, send, sockets } = await openServer()
  const [hostile, other] = [[t.account(), t.account()], t.account()]
  for (let i = 0; i < 40; i++) send(beginUpload(hostile[i % 2]!.token) + 'a'.repeat(1000))
  const begun = () => readdirSync(join(t.house.settings.dataDir, 'profile/unfinished')).length
  await expect.poll(begun, { timeout: 10_000 }).toBe(16)
  expect((await t.call('listLink', {}, { token: other.token })).code).toBe(200)
  const own = t.call('listLink', {}, { token: hostile[0]!.token })
  expect(begun()).toBe(16)
  for (const socket of sockets) socket.destroy()
  expect((await own).code).toBe(200)
  await expect.poll(begun, { timeout: 10_000 }).toBe(0)
})

test('a hundred phones behind one address are all served, and cut off nobody’s slow upload', async () => {
  const { t, send } = await openServer()
  const upload = send(beginUpload(t.account().token))
  let answered = 0
  for (let phone = 0; phone < 100; phone++) {
    const { token } = t.account()
    for (let i = 0; i < 6; i++)
      send(`GET /prod-api/modules/link/appList HTTP/1.1\r\nhost: a\r\ntoken: ${token}\r\n\r\n`).once('data', () => answered++)
  }
  await expect.poll(() => answered, { timeout: 30_000 }).toBe(600)
  expect(upload.destroyed).toBe(false)
})

test('who asks and goes away again and again has no more done for him at a time than others', async () => {
  const { t, send } = await openServer()
  const { token } = t.account()
  const underWay: (() => void)[] = []
  t.house.kinds.find(({ kind }) => kind === 'link')!.handlers.appList = () => new Promise<void>((end) => underWay.push(end))
  const askOften = () =>
    Array.from({ length: 10 }, () => send(`GET /prod-api/modules/link/appList HTTP/1.1\r\nhost: a\r\ntoken: ${token}\r\n\r\n`))

  const gone = askOften()
  await expect.poll(() => underWay.length).toBe(8)
  for (const socket of gone) socket.destroy()
  askOften()
  await new Promise((done) => setTimeout(done, 200))
  expect(underWay.length).toBe(8)
  for (const end of underWay.splice(0)) end()
  await expect.poll(() => underWay.length).toBe(8)
  for (const end of underWay) end()
})

test('an account has one long list in memory at a time; what is short is answered meanwhile', async () => {
  const { t, send } = await openServer()
  const { token, id } = t.account()
  const rows = sql`WITH RECURSIVE "count"("n") AS (SELECT 1 UNION ALL SELECT "n" + 1 FROM "count" WHERE "n" < 10000) SELECT ${id}, "n" FROM "count"`
  t.house.store.run(sql`INSERT INTO "link" ("userId", "url") ${rows}`)
  const underWay: (() => void)[] = []
  const links = t.house.kind('link')
  links.handlers.appList = async (call) => {
    await links.rows(call as Reading)
    return new Promise<void>((end) => underWay.push(end))
  }
  const ask = () => send(`GET /prod-api/modules/link/appList HTTP/1.1\r\nhost: a\r\ntoken: ${token}\r\n\r\n`)
  ask()
  await expect.poll(() => underWay.length).toBe(1)
  const waiting = ask()
  ask()
  expect((await t.call('listMemo', {}, { token })).code).toBe(200)
  await new Promise((done) => setTimeout(done, 200))
  expect(underWay.length).toBe(1)
  // Whoever goes away while he waits keeps nobody waiting.
  waiting.destroy()
  for (let i = 0; i < 2; i++) {
    await expect.poll(() => underWay.length).toBe(1)
    underWay.pop()!()
  }
})
