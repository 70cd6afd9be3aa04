import { Readable, pipeline } from 'node:stream'
import { promisify } from 'node:util'
import { createGzip, gzip } from 'node:zlib'
import type { FastifyReply } from 'fastify'
import plugin from 'fastify-plugin'
import { Refusal } from '../../model/refusal'
import { MALFORMED, TOO_LARGE } from '../body'
import { isFull } from '../store'

/*
 * Sends the replies of operations. They are JSON with `code`, `msg` and `data`, even if the request was refused or something went
 * wrong.
 */

const shrink = promisify(gzip)
const GZIP = { level: 3 }
/** In characters. Shorter replies aren't worth compressing. */
const SHORT = 8192

export async function sendJson(reply: FastifyReply, text: string | AsyncIterable<string | Buffer>) {
  reply.header('content-type', 'application/json; charset=utf-8').header('cache-control', 'no-store')
  const comesWhole = typeof text === 'string'
  const isShort = comesWhole && text.length <= SHORT
  const compressed = !isShort && /\bgzip\b/.test(reply.request.headers['accept-encoding'] ?? '')
  // A piece is only created when the previous one has been sent.
  const pieces = () => Readable.from(text, { highWaterMark: 1 })
  if (!compressed) return reply.send(comesWhole ? text : pieces())
  reply.header('content-encoding', 'gzip').header('vary', 'accept-encoding')
  // If the user goes away, reading stops, too.
  return reply.send(comesWhole ? await shrink(text, GZIP) : pipeline(pieces(), createGzip(GZIP), () => {}))
}

export const sendRefusal = (reply: FastifyReply, { code, message }: Refusal) =>
  sendJson(reply, JSON.stringify({ code, msg: message, data: null }))

const DISK_FULL = new Refusal('服务器磁盘已满，暂时无法保存')

/** The message for an error that the sender has caused, or that will pass. Undefined if the server itself has a fault. */
function refusalOf(error: Error & { statusCode?: number; code?: unknown }): Refusal | undefined {
  if (error.code === 'SQLITE_CONSTRAINT_UNIQUE') return new Refusal('记录已存在')
  if (isFull(error)) return DISK_FULL
  if (error.statusCode === 413) return TOO_LARGE
  if (error.statusCode && error.statusCode < 500) return MALFORMED
  return error instanceof Refusal ? error : undefined
}

declare module 'fastify' {
  interface FastifyContextConfig {
    /** The route returns a file. Some apps save any reply as a file, so a refusal must also have a status code that says so. */
    file?: boolean
  }
}

/** Refusals have the status 200, because the app shows their message. */
export const refusals = plugin(async (app) => {
  app.setErrorHandler((error: Error, request, reply) => {
    const refusal = refusalOf(error)
    if (refusal === DISK_FULL) console.error('The disk is full. People can read, but nothing can be saved until there is space.')
    // An error after the user has gone away needn't be looked into.
    if (!refusal && !request.socket.destroyed) console.error(`${request.method} ${request.routeOptions.url}:`, error)
    const fileStatus = refusal?.code === 300 ? 401 : 400
    return sendRefusal(
      reply.status(request.routeOptions.config.file ? fileStatus : 200),
      refusal ?? new Refusal('服务器开小差了，请稍后再试'),
    )
  })
})
