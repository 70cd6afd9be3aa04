import plugin from 'fastify-plugin'
import { BASE } from '../operations'
import type { Settings } from '../settings'

/** Lets pages at the other addresses in the settings call the server. */
export const cors = plugin(async (app, { allowedOrigins }: Pick<Settings, 'allowedOrigins'>) => {
  app.addHook('onRequest', async (request, reply) => {
    // Pictures can be fetched without a sign-in, and canvases that contain them have to be readable.
    if (request.url.startsWith(`${BASE}/profile/`)) return void reply.header('access-control-allow-origin', '*')
    const { origin } = request.headers
    if (!origin || !allowedOrigins.includes(origin)) return
    reply.header('access-control-allow-origin', origin).header('vary', 'origin')
    if (request.method === 'OPTIONS') {
      reply
        .header('access-control-allow-headers', 'content-type, token, userid, requestid, moment')
        .header('access-control-max-age', '86400')
      return reply.status(204).send()
    }
  })
})
