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
    /**
     * Whether the route is for accounts only, or tells them from strangers; where no token says whose it is, how it is found.
     * Without it, it asks for nobody.
     */
    account?: 'needed' | 'welcome' | ((request: FastifyRequest) => number)
  }
  interface FastifyRequest {
    /** The account that sends it; 0 for a stranger. */
    account: number
    /** What is done for it, also after its sender has gone. */
    work?: Promise<unknown>
    /** See `Reading`. */
    alone(): Promise<void>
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

/** Nobody hears it. */
const WENT_AWAY = new Error('The sender went away.')

/**
 * Turns strangers away where accounts are asked for, and shares the server among the accounts: whatever one sends, or
 * never fetches, others are served. Both before a byte of the body is read.
 */
export const limits = plugin(async (app, { house }: { house: House }) => {
  // All that come through a proxy have its address; there it is the proxy that limits them.
  if (!house.settings.trustProxy) limitConnections(app.server)

  const [requests, long] = [queues<number>(AT_A_TIME), queues<number>(1)]
  /**
   * Comes back when a request may begin. It holds its places until its reply and its work have ended: whoever asks and goes away
   * gets no second one for that. Who went away before never begins.
   */
  function turnOf(request: FastifyRequest, { raw }: FastifyReply) {
    const replied = new Promise<void>((end) => finished(raw, () => end()))
    const over = replied.then(() => request.work).catch(() => {})
    const placeIn = (queue: typeof requests) =>
      new Promise<void>((begin, giveUp) => {
        void queue(request.account, () => {
          if (raw.closed) giveUp(WENT_AWAY)
          else begin()
          return over
        })
      })
    let alone: Promise<void> | undefined
    request.alone = () => (alone ??= placeIn(long))
    return placeIn(requests)
  }

  app.decorateRequest('account', 0)
  app.decorateRequest('work', undefined)
  app.decorateRequest('alone', async () => {})
  app.addHook('onRequest', async (request, reply) => {
    const { account } = request.routeOptions.config
    if (!account) return
    request.account = typeof account === 'function' ? account(request) : accountOf(house.store, request.headers.token, house.clock())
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
