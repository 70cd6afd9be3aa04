import type { FastifyInstance, FastifyRequest } from 'fastify'
import { accountOfFeed, feedOf } from '../calendar/feed'
import type { House } from '../house'
import { BASE } from '../operations'

/** Serves the reminders of an account to the calendars that subscribe to them. Whoever knows the address can read them. */
export async function calendar(app: FastifyInstance, { house }: { house: House }) {
  const account = ({ params }: FastifyRequest) => accountOfFeed(house, (params as { address: string }).address.replace(/\.ics$/, ''))
  app.get(`${BASE}/calendar/:address`, { config: { account } }, async (request, reply) => {
    if (!request.account) return reply.callNotFound()
    await request.alone()
    return reply
      .header('cache-control', 'no-cache')
      .type('text/calendar; charset=utf-8')
      .send(await feedOf(house, request.account))
  })
}
