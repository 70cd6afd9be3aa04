import { readdirSync } from 'node:fs'
import { type Socket, connect } from 'node:net'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { openTestHouse } from './testHouse'

test('accounts that begin uploads without end wait for themselves, and nobody else at their address does', async () => {
  const t = await openTestHouse()
  const sockets: Socket[] = []
  onTestFinished(async () => {
    for (const socket of sockets) socket.destroy()
    await t.close()
  })
  const { port } = new URL(await t.app.listen({ port: 0, host: '127.0.0.1' }))
  const [hostile, other] = [Array.from({ length: 4 }, () => t.account()), t.account()]
  const form = '--x\r\ncontent-disposition: form-data; name="file"; filename="a.jpg"\r\ncontent-type: image/jpeg\r\n\r\n'
  const head = (token: string) =>
    `POST /prod-api/common/upload HTTP/1.1\r\nhost: a\r\ntoken: ${token}\r\ncontent-type: multipart/form-data; boundary=x\r\ncontent-length: 9999\r\n\r\n`
  for (let i = 0; i < 60; i++) {
    const socket = connect(Number(port), '127.0.0.1').on('error', () => {})
    socket.write(head(hostile[i % 4]!.token) + form + 'a'.repeat(1000))
    sockets.push(socket)
  }
  const begun = () => readdirSync(join(t.house.settings.dataDir, 'profile/unfinished')).length
  await expect.poll(begun, { timeout: 10_000 }).toBe(24)
  expect((await t.call('listLink', {}, { token: other.token })).code).toBe(200)
  const own = t.call('listLink', {}, { token: hostile[0]!.token })
  expect(begun()).toBe(24)
  for (const socket of sockets) socket.destroy()
  expect((await own).code).toBe(200)
  await expect.poll(begun, { timeout: 10_000 }).toBe(0)
})
