import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { Worker } from 'node:worker_threads'
import { expect, onTestFinished, test } from 'vitest'
import { refuseRequestsAhead } from './connections'
import { testCertificates } from './testCertificates'

/** Sends ten requests over one connection, each right after the reply to the one before. It needs a thread of its own for that. */
const BROWSER = `
  const { Agent, get } = require('node:https')
  const { parentPort, workerData: port } = require('node:worker_threads')
  const agent = new Agent({ keepAlive: true, maxSockets: 1, rejectUnauthorized: false })
  const ask = (left) =>
    get({ port, agent }, (reply) => reply.resume().once('end', () => (left ? setImmediate(ask, left - 1) : parentPort.postMessage('answered'))))
      .once('error', ({ message }) => parentPort.postMessage(message))
  ask(9)
`

test('a fast browser keeps its connection', async () => {
  const { crt: cert, key } = testCertificates.first
  const server = createServer({ cert, key }, (_request, reply) => {
    setImmediate(() => {
      reply.end('{}')
      // The browser's next request arrives before Node has noted that the reply was sent.
      for (const end = performance.now() + 20; performance.now() < end;);
    })
  })
  refuseRequestsAhead(server, true)
  await new Promise<void>((done) => server.listen(0, done))
  const browser = new Worker(BROWSER, { eval: true, workerData: (server.address() as AddressInfo).port })
  onTestFinished(async () => {
    await browser.terminate()
    server.close()
  })
  expect(await new Promise((done) => browser.once('message', done))).toBe('answered')
})
