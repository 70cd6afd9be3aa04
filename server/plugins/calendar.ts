import type { FastifyInstance } from 'fastify'
import { accountOfFeed, feedOf } from '../calendar/feed'
import type { House } from '../house'
import { BASE } from '../operations'

/** The reminders of an account, for the calendars that subscribe to them. The address is the key. */
export async function calendar(app: FastifyInstance, { house }: { house: House }) {
  app.get<{ Params: { address: string } }>(`${BASE}/calendar/:address`, async ({ params }, reply) => {
    const user = accountOfFeed(house, params.address.replace(/\.ics$/, ''))
    if (!user) return reply.callNotFound()
    return reply
      .header('cache-control', 'no-cache')
      .type('text/calendar; charset=utf-8')
      .send(await feedOf(house, user))
  })
}
