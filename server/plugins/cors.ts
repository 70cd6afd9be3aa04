import plugin from 'fastify-plugin'
import { BASE } from '../operations'
import type { Settings } from '../settings'

/** Lets the app call from the other addresses that the settings name. */
export const cors = plugin(async (app, { allowedOrigins }: Pick<Settings, 'allowedOrigins'>) => {
  app.addHook('onRequest', async (request, reply) => {
    // Pictures are fetched without a sign-in, and drawn into canvases that are read back.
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
