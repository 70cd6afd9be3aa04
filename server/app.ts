import type { Server as HttpsServer } from 'node:https'
import Fastify, { type FastifyReply } from 'fastify'
import type { Versions } from './appVersions'
import { MALFORMED, SMALL_BODY } from './body'
import type { House } from './house'
import { followCertificate, readCertificate } from './certificate'
import { BASE } from './operations'
import { appFiles } from './plugins/appFiles'
import { bodies } from './plugins/bodies'
import { calendar } from './plugins/calendar'
import { operationRoutes } from './plugins/operationRoutes'
import { cors } from './plugins/cors'
import { pictures } from './plugins/pictures'
import { refusals, sendRefusal } from './plugins/replies'
import { limits } from './plugins/limits'

/** A connection is closed if no data moves in either direction for this long. */
const STANDSTILL_MS = 90_000
/** Enough for the ids of 8000 chosen records in an address. */
const MAX_HEADER = 64 * 1024

/** Addresses may have double slashes, because the app's base address ends in one. */
function singleSlashes(url: string): string {
  const [path = ''] = url.split('?', 1)
  return path.replace(/\/{2,}/g, '/') + url.slice(path.length)
}

/** The server without a port. Tests of operations don't need the app. */
export async function buildApp(house: House, versions?: Versions) {
  const { settings } = house
  const app = Fastify({
    logger: false,
    bodyLimit: SMALL_BODY,
    connectionTimeout: STANDSTILL_MS,
    // A request whose address can't be decoded doesn't reach any route.
    frameworkErrors(_error, request, reply: FastifyReply) {
      reply.header('x-content-type-options', 'nosniff').status(request.url.startsWith(`${BASE}/modules/`) ? 200 : 400)
      void sendRefusal(reply, MALFORMED)
    },
    // Only uses the entry that the proxy itself has added, because the ones before it come from the sender.
    trustProxy: settings.trustProxy && ((_address, hop) => hop === 0),
    rewriteUrl: ({ url = '/' }) => singleSlashes(url),
    routerOptions: { ignoreTrailingSlash: true, maxParamLength: 200 },
    http: { maxHeaderSize: MAX_HEADER },
    ...(settings.tlsCert && { https: { ...readCertificate(settings), maxHeaderSize: MAX_HEADER } }),
  })
  app.addHook('onRequest', async (_request, reply) => void reply.header('x-content-type-options', 'nosniff'))

  await app.register(bodies)
  await app.register(refusals)
  await app.register(cors, settings)
  await app.register(limits, { house })
  await app.register(operationRoutes, { house })
  await app.register(pictures, { house })
  await app.register(calendar, { house })
  await app.register(appFiles, { versions })

  const unfollow = settings.tlsCert && followCertificate(app.server as unknown as HttpsServer, settings)
  app.addHook('onClose', async () => {
    if (unfollow) unfollow()
    house.store.close()
  })
  return app
}
