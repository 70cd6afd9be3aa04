import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { afterAll, expect, test } from 'vitest'
import { Refusal } from '../../model/refusal'
import { relayJson } from './relay'

const server = createServer(async (request, reply) => {
  const { method, url, headers } = request
  if (url === '/v1/stalls') reply.write('{')
  else if (url === '/v1/endless') reply.write('1'.repeat(2000))
  else if (url === '/v1/hangsUp') reply.destroy()
  else if (url === '/v1/busy') reply.writeHead(429).end('{}')
  else if (url === '/v1/page') reply.end('<html>')
  else reply.end(JSON.stringify([method, url, headers.authorization, headers['content-type'], await text(request)]))
}).listen(0, '127.0.0.1')
await once(server, 'listening')
afterAll(() => server.close().closeAllConnections())
const service = { title: '服务', url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`, timeout: 60_000, maxBytes: 1000 }

test('the query, the key and the body reach the service, and only at its own address', async () => {
  expect(await relayJson(service, '/find', { query: { q: 'a&b' } })).toEqual(['GET', '/v1/find?q=a%26b', null, null, ''])
  const posted = await relayJson(service, 'chat/completions', { headers: { authorization: 'Bearer key' }, body: { model: '甲' } })
  expect(posted).toEqual(['POST', '/v1/chat/completions', 'Bearer key', 'application/json', '{"model":"甲"}'])
})

test.each([
  ['find', { url: '' }, '服务未配置'],
  ['../admin', {}, '服务没有这个地址'],
  ['%2e%2e/admin', {}, '服务没有这个地址'],
  ['stalls', { timeout: 200 }, '服务响应超时'],
  ['endless', {}, '服务返回的内容过大'],
  ['hangsUp', {}, '服务暂时无法连接'],
  ['busy', {}, '服务暂时不可用，请稍后再试'],
  ['page', {}, '服务返回的内容无法识别'],
])('%s %j is refused with a message', (path, changes, words) =>
  expect(relayJson({ ...service, ...changes }, path)).rejects.toEqual(new Refusal(words)),
)

test('a request ends when nobody is waiting for its reply any more', async () => {
  const asker = new AbortController()
  const asked = relayJson(service, 'stalls', { signal: asker.signal })
  const [request] = await once(server, 'request')
  asker.abort()
  await expect(asked).rejects.toThrow('aborted')
  await new Promise((done) => request.socket.once('close', done))
})
