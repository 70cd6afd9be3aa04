import plugin from 'fastify-plugin'
import { MAX_UPLOAD_BYTES } from '../../model/upload'
import { accountOf } from '../account/signIn'
import { type House, SIGNED_OUT } from '../call'
import { Places, openDoor } from '../fairShare'
import { senderOf } from '../senderOf'

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Whether the route is for accounts only, or tells them from strangers. Without it, it asks for nobody. */
    account?: 'needed' | 'welcome'
    /** What is sent is only kept: it goes to the disk as it comes. */
    toDisk?: boolean
  }
}

/** Shares the server among those who use it, and turns strangers away where accounts are asked for. */
export const sharing = plugin(async (app, { house }: { house: House }) => {
  const hold = openDoor()
  if (house.settings.trustProxy) app.addHook('onRequest', async (request, reply) => hold(senderOf(request.ip), reply.raw))
  else app.server.on('connection', (socket) => hold(senderOf(socket.remoteAddress ?? ''), socket))

  const places = new Places()
  /** The sender is known, and has room, before a byte of the body is read. */
  app.addHook('onRequest', async ({ headers, ip, routeOptions }, reply) => {
    const { account, toDisk } = routeOptions.config
    if (!account) return
    const user = accountOf(house.store, headers.token, house.clock())
    const length = headers['transfer-encoding'] ? MAX_UPLOAD_BYTES : Number(headers['content-length'] ?? 0)
    if (user) await places.enter(reply.raw, user, senderOf(ip), toDisk ? 0 : length)
    else if (account === 'needed') throw SIGNED_OUT
  })
  app.addHook('preHandler', async ({ routeOptions }, reply) => {
    if (!routeOptions.config.toDisk) await places.round(reply.raw)
  })
})
