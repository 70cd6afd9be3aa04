import { readFile } from 'node:fs/promises'
import { Readable } from 'node:stream'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { bodyLimitOf } from '../body'
import { FileReply } from '../call'
import type { House } from '../house'
import { BASE, routes, run } from '../operations'
import { senderOf } from '../senderOf'
import { withFile } from './bodies'
import { sendJson } from './replies'

/** After these operations, the browser deletes its stored pictures. */
const LEAVING = new Set(['serviceUser/signOut', 'serviceUser/appDelete'])

/**
 * Aborts when nobody is waiting for the reply any more. Fastify's own `request.signal` already aborts once the body has been
 * read.
 */
function goneSignal(reply: FastifyReply): AbortSignal {
  const gone = new AbortController()
  reply.raw.once('close', () => gone.abort())
  return gone.signal
}

/** Each row in the table of operations gets a route. */
export async function operationRoutes(app: FastifyInstance, { house }: { house: House }) {
  for (const operation of routes) {
    const { kind, end, verb, open, file, picture } = operation

    async function handler(request: FastifyRequest, reply: FastifyReply) {
      const { headers, params, query, body, ip } = request
      const answer = await run(house, operation, {
        token: headers.token,
        requestId: headers.requestid,
        moment: headers.moment,
        address: senderOf(ip),
        id: (params as { id?: string }).id,
        query: query as Record<string, unknown>,
        body,
        signal: goneSignal(reply),
        alone: request.alone,
        picture: picture && request.isMultipart() ? await withFile(house.settings, request, (file) => readFile(file)) : undefined,
      })
      // Browsers store pictures for a year, and these belong to the account.
      if (LEAVING.has(`${kind}/${end}`)) reply.header('clear-site-data', '"cache"')
      if (!(answer instanceof FileReply)) return sendJson(reply, answer)
      return reply
        .header('content-type', answer.type)
        .header('cache-control', 'no-store')
        .header('content-disposition', `attachment; filename*=UTF-8''${encodeURIComponent(answer.fileName)}`)
        .send(Readable.from(answer.content))
    }

    const path = `${BASE}/modules/${kind}/${end}`
    const config = { file, account: open ? 'welcome' : 'needed' } as const
    for (const url of [path, `${path}/:id`]) app.route({ method: verb, url, bodyLimit: bodyLimitOf(operation), handler, config })
  }
}
