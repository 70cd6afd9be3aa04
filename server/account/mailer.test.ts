import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { createInterface } from 'node:readline'
import { createServer as createSecureServer } from 'node:tls'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { readSettings } from '../settings'
import { testCertificates } from '../testCertificates'
import { openTestHouse } from '../testHouse'
import { openMailer } from './mailer'

/* A mail server that answers like real ones. The answer depends on the name of the recipient. */
const refusals: Record<string, string> = {
  nobody: '550 5.1.1 <nobody@example.cn>: Recipient address rejected: User unknown',
  foreign: '554 5.7.1 <foreign@example.cn>: Relay access denied',
  later: '450 4.2.0 <later@example.cn>: Recipient address rejected: Greylisted',
}
let received: string[] = []
let letIn = Promise.resolve()
const server = createServer(async (socket) => {
  const say = (line: string) => socket.writable && socket.write(`${line}\r\n`)
  say('220 mail.example.com ESMTP')
  let isData = false
  for await (const line of createInterface(socket)) {
    if (isData) {
      received.push(line)
      if (line !== '.') continue
      isData = false
      await letIn
      say('250 2.0.0 Ok: queued')
    } else if (line.includes('FROM:<guest@')) say('530 5.7.0 Authentication required')
    else if (/^(EHLO|MAIL)/.test(line)) say('250 mail.example.com')
    else if (line.startsWith('RCPT')) say(refusals[/<(\w+)@/.exec(line)![1]!] ?? '250 2.1.5 Ok')
    else if (line === 'DATA') {
      isData = true
      say('354 End data with <CR><LF>.<CR><LF>')
    } else {
      say('221 2.0.0 Bye')
      socket.end()
    }
  }
}).listen(0, '127.0.0.1')
await once(server, 'listening')
const url = `smtp://127.0.0.1:${(server.address() as AddressInfo).port}`

const t = await openTestHouse()
afterAll(() => (server.close(), t.close()))
beforeEach(() => {
  received = []
  t.house.mailer = openMailer({ ...t.house.settings, mailUrl: url, mailFrom: 'family@example.com' })
})
const log = vi.spyOn(console, 'error').mockReturnValue()
const ask = async (name: string) => (await t.call('getMailCode', { mail: `${name}@example.cn` })).msg

test.each([
  ['smtps://user:password@mail.example.com', 'user@example.com'],
  ['smtps://family%40example.com:password@smtp.example.com:465', 'family@example.com'],
  ['smtp://localhost', 'tessaly@localhost'],
])('mails sent through %s have a sender', (MAIL_URL, sender) => {
  expect(readSettings({ DATA_DIR: t.house.settings.dataDir, MAIL_URL }).mailFrom).toBe(sender)
})

test("a user who requests a code learns whether the address is wrong or the mail couldn't be sent", async () => {
  expect(await ask('ming')).toBe('操作成功')
  expect(received).toContain('From: family@example.com')
  expect(await ask('nobody')).toBe('这个邮箱地址无法收信，请检查后重试')
  for (const name of ['foreign', 'later']) expect(await ask(name)).toBe('验证码发送失败，请稍后再试')
})

test("attempts while the mail server is down don't block anybody", async () => {
  const works = t.house.mailer
  t.house.mailer = openMailer({ ...t.house.settings, mailUrl: 'smtp://127.0.0.1:1' })
  for (let i = 0; i < 21; i++) expect(await ask('hong')).toBe('验证码发送失败，请稍后再试')
  t.house.mailer = works
  expect(await ask('hong')).toBe('操作成功')
})

test('the log says what the operator has to change, but contains no mail addresses', async () => {
  const { crt: cert, key } = testCertificates.first
  const secure = createSecureServer({ cert, key })
    .on('tlsClientError', () => {})
    .listen(0, '127.0.0.1')
  await once(secure, 'listening')
  const securePort = (secure.address() as AddressInfo).port
  for (const [mailUrl, words, mailFrom = 'family@example.com'] of [
    ['smtp://127.0.0.1:1', "(connect ECONNREFUSED 127.0.0.1:1): the mail server in MAIL_URL can't be reached"],
    [`smtps://127.0.0.1:${securePort}`, "(self-signed certificate): the mail server's certificate isn't trusted"],
    [url.replace('smtp', 'smtps'), "(wrong version number): the mail server in MAIL_URL can't be reached. smtps:// is for port 465"],
    [url, 'takes nothing for this recipient'],
    [url, 'wants a name and password in MAIL_URL', 'guest@example.com'],
  ] as const) {
    t.house.mailer = openMailer({ ...t.house.settings, mailUrl, mailFrom })
    log.mockClear()
    await ask('foreign')
    expect(log.mock.calls).toEqual([[expect.stringContaining(words)]])
    expect(log.mock.calls[0]![0]).not.toContain('foreign')
  }
  secure.close()
})

test('a code that a slow mail server delivers late works when it arrives', async () => {
  t.house.settings.mailTimeout = 50
  let open = () => {}
  letIn = new Promise((done) => (open = done))
  expect(await ask('slow')).toBe('邮件服务器响应较慢，验证码可能稍后送达')
  expect(await ask('slow')).toBe('验证码已发送，请稍后再试')
  // On a busy machine the reply comes before the mail has gone out.
  await expect.poll(() => received, { timeout: 5000 }).toContain('.')
  const text = Buffer.from(received.slice(received.indexOf('')).join(''), 'base64').toString()
  const code = /验证码是 (\d{6})/.exec(text)?.[1]
  open()
  const register = () => t.call('registerUser', { mail: 'slow@example.cn', password: 'abc123', code })
  await expect.poll(async () => (await register()).code).toBe(200)
})
