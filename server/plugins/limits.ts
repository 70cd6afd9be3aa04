import type { Server } from 'node:net'
import { finished } from 'node:stream'
import type { FastifyReply, FastifyRequest } from 'fastify'
import plugin from 'fastify-plugin'
import { accountOf } from '../account/signIn'
import { SIGNED_OUT } from '../call'
import type { House } from '../house'
import { letOthers } from '../others'
import { queues } from '../queues'
import { senderOf } from '../senderOf'

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Whether the route is for accounts only, or tells them from strangers. Without it, it asks for nobody. */
    account?: 'needed' | 'welcome'
  }
  interface FastifyRequest {
    /** The account that sends it; 0 for a stranger. */
    account: number
    /** What is done for it, also after its sender has gone. */
    work?: Promise<unknown>
  }
}

/** Browsers open six: a whole school may send from one address. */
const MOST_CONNECTIONS = 2000

/** One address can't take all connections that the system allows. Those that are open stay; a new one is closed. */
function limitConnections(server: Server) {
  const open = new Map<string, number>()
  server.on('connection', (socket) => {
    const sender = senderOf(socket.remoteAddress ?? '')
    const count = (open.get(sender) ?? 0) + 1
    open.set(sender, count)
    socket.once('close', () => {
      const left = open.get(sender)! - 1
      if (left) open.set(sender, left)
      else open.delete(sender)
    })
    if (count > MOST_CONNECTIONS) socket.destroy()
  })
}

/** Browsers ask for six things at a time. */
const AT_A_TIME = 8

/**
 * Turns strangers away where accounts are asked for, and shares the server among the accounts: whatever one sends, or
 * never fetches, others are served. Both before a byte of the body is read.
 */
export const limits = plugin(async (app, { house }: { house: House }) => {
  // All that come through a proxy have its address; there it is the proxy that limits them.
  if (!house.settings.trustProxy) limitConnections(app.server)

  const requests = queues<number>(AT_A_TIME)
  /**
   * Comes back when a request may begin. It holds its place until its reply and its work have ended: whoever asks and goes away
   * gets no second place for that. Who went away before never begins.
   */
  function turnOf(request: FastifyRequest, { raw }: FastifyReply) {
    const replied = new Promise<void>((end) => finished(raw, () => end()))
    const over = replied.then(() => request.work).catch(() => {})
    return new Promise<void>((begin) => {
      void requests(request.account, () => {
        if (!raw.closed) begin()
        return over
      })
    })
  }

  app.decorateRequest('account', 0)
  app.decorateRequest('work', undefined)
  app.addHook('onRequest', async (request, reply) => {
    const { account } = request.routeOptions.config
    if (!account) return
    request.account = accountOf(house.store, request.headers.token, house.clock())
    if (request.account) await turnOf(request, reply)
    else if (account === 'needed') throw SIGNED_OUT
  })

  /** An account's requests are begun one after another. In between the others have as much time as the last one took. */
  const beginnings = queues<number>(1)
  app.addHook('preHandler', async ({ account }) => {
    if (!account) return
    await new Promise<void>((begin) => {
      void beginnings(account, async () => {
        begin()
        await letOthers(performance.now())
      })
    })
  })
})
