import { Readable, pipeline } from 'node:stream'
import { promisify } from 'node:util'
import { createGzip, gzip } from 'node:zlib'
import type { FastifyReply } from 'fastify'
import plugin from 'fastify-plugin'
import { Refusal } from '../../model/refusal'
import { MALFORMED, TOO_LARGE } from '../body'
import { isFull } from '../store'

/*
 * How operations answer: JSON in an envelope of code, words and data, also for what is refused and for what went wrong.
 */

const shrink = promisify(gzip)
const GZIP = { level: 3 }
/** In characters. For shorter replies compressing isn't worth the work. */
const SHORT = 8192

export async function sendJson(reply: FastifyReply, text: string | AsyncIterable<string | Buffer>) {
  reply.header('content-type', 'application/json; charset=utf-8').header('cache-control', 'no-store')
  const comesWhole = typeof text === 'string'
  const isShort = comesWhole && text.length <= SHORT
  const compressed = !isShort && /\bgzip\b/.test(reply.request.headers['accept-encoding'] ?? '')
  // A piece is made when the one before is on its way.
  const pieces = () => Readable.from(text, { highWaterMark: 1 })
  if (!compressed) return reply.send(comesWhole ? text : pieces())
  reply.header('content-encoding', 'gzip').header('vary', 'accept-encoding')
  // The sender who goes away ends the reading, too.
  return reply.send(comesWhole ? await shrink(text, GZIP) : pipeline(pieces(), createGzip(GZIP), () => {}))
}

export const sendRefusal = (reply: FastifyReply, { code, message }: Refusal) =>
  sendJson(reply, JSON.stringify({ code, msg: message, data: null }))

const DISK_FULL = new Refusal('服务器磁盘已满，暂时无法保存')

/** What the sender is told of an error that he caused, or that he can wait for; undefined for the server's own. */
function refusalOf(error: Error & { statusCode?: number; code?: unknown }): Refusal | undefined {
  if (error.code === 'SQLITE_CONSTRAINT_UNIQUE') return new Refusal('记录已存在')
  if (isFull(error)) return DISK_FULL
  if (error.statusCode === 413) return TOO_LARGE
  if (error.statusCode && error.statusCode < 500) return MALFORMED
  return error instanceof Refusal ? error : undefined
}

declare module 'fastify' {
  interface FastifyContextConfig {
    /** The route answers a file. Whoever saves such replies as they come must not save a refusal: its status says it, too. */
    file?: boolean
  }
}

/** Refusals travel with status 200: the app shows their words. */
export const refusals = plugin(async (app) => {
  app.setErrorHandler((error: Error, request, reply) => {
    const refusal = refusalOf(error)
    if (refusal === DISK_FULL) console.error('The disk is full: people can read, and nothing can be saved until there is room.')
    // That somebody went away in the middle of his request is no fault to look into.
    if (!refusal && !request.socket.destroyed) console.error(`${request.method} ${request.routeOptions.url}:`, error)
    const fileStatus = refusal?.code === 300 ? 401 : 400
    return sendRefusal(
      reply.status(request.routeOptions.config.file ? fileStatus : 200),
      refusal ?? new Refusal('服务器开小差了，请稍后再试'),
    )
  })
})
