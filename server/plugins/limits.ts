import { finished } from 'node:stream'
import type { FastifyReply, FastifyRequest } from 'fastify'
import plugin from 'fastify-plugin'
import { accountOf } from '../account/signIn'
import { hasFile, isLong } from '../body'
import { SIGNED_OUT } from '../call'
import { MOST_CONNECTIONS, limitConnections, refuseRequestsAhead } from '../connections'
import type { House } from '../house'
import { fairTurns } from '../others'
import { places } from '../queues'
import { senderOf } from '../senderOf'
import { workFor } from '../turns'

declare module 'fastify' {
  interface FastifyContextConfig {
    /**
     * `needed` is for accounts only, and `welcome` for everybody. A function finds the account where the request has no token.
     * Without this setting, nobody looks for an account.
     */
    account?: 'needed' | 'welcome' | ((request: FastifyRequest) => number)
  }
  interface FastifyRequest {
    /** The account that sent it, or 0 for a stranger. */
    account: number
    /** See `Reading`. */
    alone(): Promise<void>
    /** Called when its reply is ready to be sent. */
    isDone(): void
  }
}

/** Browsers send six requests at a time. Uploads have as many places of their own, because on a bad connection they stay for long. */
const AT_A_TIME = 8

/** More than one, because a phone that lost its connection may seem to be still sending the one before. */
const LONG_BODIES = 2

const WENT_AWAY = new Error('The sender went away.')

/**
 * Refuses strangers where an account is needed, before their body is read. Shares the server fairly among all senders, which are
 * accounts and the network addresses of strangers. Whatever one of them sends or never fetches, the others are served.
 */
export const limits = plugin(async (app, { house }: { house: House }) => {
  // Behind a proxy, all connections have its address. So the proxy has to limit them.
  if (!house.settings.trustProxy) limitConnections(app.server)
  refuseRequestsAhead(app.server, !!house.settings.tlsCert)

  const sender = ({ account, ip }: FastifyRequest) => account || senderOf(ip)
  const [ofAccount, uploads, ofAddress] = [places(AT_A_TIME), places(AT_A_TIME), places(MOST_CONNECTIONS)]
  const [longBodies, longBodiesAtAddress, longList] = [places(LONG_BODIES), places(4 * LONG_BODIES), places(1)]

  // An app asks for several things at once. Strangers ask for files, which are still much work after their turn.
  const [turnOfAccount, turnOfAddress] = [fairTurns(25), fairTurns(1)]
  const turnOf = (request: FastifyRequest) => (request.account ? turnOfAccount : turnOfAddress)(sender(request))

  app.decorateRequest('account', 0)
  app.decorateRequest('alone', async () => {})
  app.decorateRequest('isDone', () => {})
  app.addHook('onRequest', async (request, { raw }) => {
    const { account } = request.routeOptions.config
    if (typeof account === 'function') request.account = account(request)
    else if (account) request.account = accountOf(house.store, request.headers.token, house.clock())

    const closed = new Promise<void>((end) => {
      // While Node is still sending the reply before, it doesn't tell this one that the connection is lost.
      if (!raw.socket) request.socket.once('close', end)
      finished(raw, () => {
        request.socket.off('close', end)
        end()
      })
    })
    const over = Promise.all([closed, new Promise<void>((end) => (request.isDone = end))])
    /** Waits for a place, which is then taken until the work has ended, even if the connection is lost before. */
    const placeIn = (enter: typeof ofAccount, holder = sender(request)) =>
      new Promise<void>((begin, giveUp) => {
        void closed.then(() => giveUp(WENT_AWAY))
        void over.then(enter(holder, begin))
      })
    let alone: Promise<void> | undefined
    request.alone = () => (alone ??= placeIn(longList))

    await placeIn(!request.account ? ofAddress : hasFile(request.headers) ? uploads : ofAccount)
    if (account === 'needed' && !request.account) {
      await turnOf(request)
      throw SIGNED_OUT
    }
    if (!isLong(request.headers)) return
    await placeIn(longBodies)
    await placeIn(longBodiesAtAddress, senderOf(request.ip))
  })
  app.addHook('preHandler', turnOf)
  // The events in which a body arrives don't belong to any request. So this is repeated before the handler.
  for (const hook of ['onRequest', 'preHandler'] as const)
    app.addHook(hook, (request: FastifyRequest, _reply: FastifyReply, next: () => void) => workFor(sender(request), next))
  app.addHook('onSend', async (request) => request.isDone())
})
