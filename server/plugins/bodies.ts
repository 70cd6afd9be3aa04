import { writeFile } from 'node:fs/promises'
import { Readable } from 'node:stream'
import multipart from '@fastify/multipart'
import type { FastifyRequest } from 'fastify'
import plugin from 'fastify-plugin'
import { MAX_UPLOAD_BYTES } from '../../model/upload'
import { MALFORMED, SMALL_BODY, isLong, readFormBody, readJsonBody } from '../body'
import type { Settings } from '../settings'
import { nextTurn } from '../turns'
import { withTemporaryFile } from '../uploads'

async function* withLateEnd(body: AsyncIterable<Buffer>) {
  yield* body
  await nextTurn()
}

/** Fastify joins the parts of a body at its end. For long bodies this takes a while, so only one ends at a time. */
function endingInTurn(body: AsyncIterable<Buffer>): Readable {
  const stream = Readable.from(withLateEnd(body), { objectMode: false })
  // Fastify no longer listens after it has refused a body, and an error that nobody listens to would end the server.
  return stream.on('error', () => {})
}

/** Reads the bodies of requests: JSON, the form of the sign-in, and forms with a file. */
export const bodies = plugin(async (app) => {
  app.addHook('preParsing', async ({ headers }, _reply, body) => (isLong(headers) ? endingInTurn(body) : body))
  for (const [type, read] of Object.entries({ 'application/json': readJsonBody, 'application/x-www-form-urlencoded': readFormBody }))
    app.addContentTypeParser(type, { parseAs: 'buffer' }, async (_request: FastifyRequest, body: string | Buffer) => read(body as Buffer))
  await app.register(multipart, { limits: { files: 1, fileSize: MAX_UPLOAD_BYTES, fields: 50, fieldSize: SMALL_BODY } })
})

/**
 * Writes the file of a form to the disk while it arrives, and deletes it after `work`. All parts of the form are read, because
 * fields may come before or after the file. Fields are ignored.
 */
export const withFile = <T>(settings: Settings, request: FastifyRequest, work: (file: string, type: string) => T | Promise<T>) =>
  withTemporaryFile(settings, async (temporary) => {
    let type: string | undefined
    // If the sender has already gone, the parts would never arrive.
    if (request.raw.destroyed) throw MALFORMED
    for await (const part of request.parts())
      if (part.type === 'file') {
        type = part.mimetype
        await writeFile(temporary, part.file)
      }
    return type === undefined ? undefined : work(temporary, type)
  })
