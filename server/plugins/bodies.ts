import { writeFile } from 'node:fs/promises'
import multipart from '@fastify/multipart'
import type { FastifyRequest } from 'fastify'
import plugin from 'fastify-plugin'
import { MAX_UPLOAD_BYTES } from '../../model/upload'
import { MALFORMED, SMALL_BODY, readFormBody, readJsonBody } from '../body'
import type { Settings } from '../settings'
import { withTemporaryFile } from '../uploads'

/** Reads what requests bring: JSON, the sign-in's form, and forms with a file. */
export const bodies = plugin(async (app) => {
  for (const [type, read] of Object.entries({ 'application/json': readJsonBody, 'application/x-www-form-urlencoded': readFormBody }))
    app.addContentTypeParser(type, { parseAs: 'buffer' }, async (_request: FastifyRequest, body: string | Buffer) => read(body as Buffer))
  await app.register(multipart, { limits: { files: 1, fileSize: MAX_UPLOAD_BYTES, fields: 50, fieldSize: SMALL_BODY } })
})

/**
 * Puts the form's file on the disk as it comes, for the time of the work on it. All parts are read: fields may stand
 * before or behind the file, and mean nothing here.
 */
export const withFile = <T>(settings: Settings, request: FastifyRequest, work: (file: string, type: string) => T | Promise<T>) =>
  withTemporaryFile(settings, async (temporary) => {
    let type: string | undefined
    // Of a request whose sender has gone by now, the parts would be waited for without an end.
    if (request.raw.destroyed) throw MALFORMED
    for await (const part of request.parts())
      if (part.type === 'file') {
        type = part.mimetype
        await writeFile(temporary, part.file)
      }
    return type === undefined ? undefined : work(temporary, type)
  })
