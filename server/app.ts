import { existsSync, readFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import type { Server as HttpsServer } from 'node:https'
import { join } from 'node:path'
import { Readable, pipeline } from 'node:stream'
import { promisify } from 'node:util'
import { createGzip, gzip } from 'node:zlib'
import multipart from '@fastify/multipart'
import serveFiles from '@fastify/static'
import Fastify, { type FastifyReply, type FastifyRequest } from 'fastify'
import { MATTER_PICTURE } from '../model/books/loveTime/time'
import type { Operation } from '../model/operations'
import { Refusal } from '../model/refusal'
import { MAX_UPLOAD_BYTES } from '../model/upload'
import { MALFORMED, SMALL_BODY, TOO_LARGE, bodyLimitOf, readFormBody, readJsonBody } from './body'
import { accountOfFeed, feedOf } from './calendar/feed'
import { FileReply, type House, SIGNED_OUT } from './call'
import { contentPolicy } from './contentPolicy'
import { Places, openDoor } from './fairShare'
import { BASE, routes, run } from './operations'
import { accountOf } from './account/signIn'
import { followCertificate, readCertificate } from './certificate'
import { isFull } from './store'
import { keepPicture, withDraft } from './uploads'
import type { Versions } from './appVersions'

const shrink = promisify(gzip)
const GZIP = { level: 3 }
/** After these, nobody's pictures stay in the browser. */
const LEAVING = new Set(['serviceUser/signOut', 'serviceUser/appDelete'])
const YEAR = 365 * 86_400_000
/** A connection on which nothing moves, neither what its sender sends nor what he fetches, is given up after so long. */
const STANDSTILL_MS = 90_000

const refused = ({ code, message }: Refusal) => JSON.stringify({ code, msg: message, data: null })

const NO_ROOM = new Refusal('服务器磁盘已满，暂时无法保存')

/** What the sender is told of an error that he caused, or that he can wait for; undefined for the server's own. */
function refusalOf(error: Error & { statusCode?: number; code?: unknown }): Refusal | undefined {
  if (error.code === 'SQLITE_CONSTRAINT_UNIQUE') return new Refusal('记录已存在')
  if (isFull(error)) return NO_ROOM
  if (error.statusCode === 413) return TOO_LARGE
  if (error.statusCode && error.statusCode < 500) return MALFORMED
  return error instanceof Refusal ? error : undefined
}

/** Whoever has an IPv6 address may choose among those of his line, which share the first 56 bits. */
function senderOf(address: string): string {
  const [start = '', end] = address.split('::')
  const halves = [start, end ?? ''].map((half) => half.split(':').filter(Boolean))
  const zeros = end === undefined ? [] : Array<string>(8 - halves.flat().length).fill('0')
  const groups = [...halves[0]!, ...zeros, ...halves[1]!].map((group) => group.padStart(4, '0'))
  return address.includes('.') || !address.includes(':') ? address : groups.join('').slice(0, 14)
}

/** The server without a port. Tests of operations do without the app. */
export async function buildApp(house: House, versions?: Versions) {
  const { settings } = house
  const app = Fastify({
    logger: false,
    bodyLimit: SMALL_BODY,
    connectionTimeout: STANDSTILL_MS,
    // An address that can't be decoded reaches no route.
    frameworkErrors: (_error, request, reply: FastifyReply) =>
      void json(
        reply.header('x-content-type-options', 'nosniff').status(request.url.startsWith(`${BASE}/modules/`) ? 200 : 400),
        refused(MALFORMED),
      ),
    // Only the entry that the proxy itself added: those before it are the sender's own words.
    trustProxy: settings.trustProxy && ((_address, hop) => hop === 0),
    // Addresses may arrive with doubled slashes: the app's base address ends in one.
    rewriteUrl: ({ url = '/' }) => {
      const query = url.indexOf('?')
      return query < 0 ? url.replace(/\/{2,}/g, '/') : url.slice(0, query).replace(/\/{2,}/g, '/') + url.slice(query)
    },
    routerOptions: { ignoreTrailingSlash: true, maxParamLength: 200 },
    http: { maxHeaderSize: 256 * 1024 },
    ...(settings.tlsCert && { https: readCertificate(settings) }),
  })

  for (const [type, read] of Object.entries({ 'application/json': readJsonBody, 'application/x-www-form-urlencoded': readFormBody }))
    app.addContentTypeParser(type, { parseAs: 'string' }, async (_request: FastifyRequest, body: string | Buffer) => read(body as string))
  await app.register(multipart, { limits: { files: 1, fileSize: MAX_UPLOAD_BYTES, fields: 50, fieldSize: SMALL_BODY } })

  const json = async (reply: FastifyReply, text: string | AsyncIterable<string | Buffer>) => {
    reply.header('content-type', 'application/json; charset=utf-8').header('cache-control', 'no-store')
    const comesWhole = typeof text === 'string'
    // Long lists travel compressed; for short ones it isn't worth the work.
    const compressed = !(comesWhole && text.length <= 8192) && /\bgzip\b/.test(reply.request.headers['accept-encoding'] ?? '')
    // A piece is made when the one before is on its way.
    const pieces = () => Readable.from(text, { highWaterMark: 1 })
    if (!compressed) return reply.send(comesWhole ? text : pieces())
    reply.header('content-encoding', 'gzip').header('vary', 'accept-encoding')
    // The sender who goes away ends the reading, too.
    return reply.send(comesWhole ? await shrink(text, GZIP) : pipeline(pieces(), createGzip(GZIP), () => {}))
  }

  // Refusals travel in the common envelope with status 200: the app shows their text.
  // Where a file is expected the status says it, too: whoever saves replies as they come must not save a refusal.
  app.setErrorHandler((error: Error, request, reply) => {
    // Whoever went away in the middle of his request is told nothing, and is no fault to look into.
    if (request.socket.destroyed) return
    const refusal = refusalOf(error)
    if (refusal === NO_ROOM) console.error('The disk is full: people can read, and nothing can be saved until there is room.')
    if (!refusal) console.error(`${request.method} ${request.routeOptions.url}:`, error)
    const { file } = request.routeOptions.config as Pick<Operation, 'file'>
    json(reply.status(!file ? 200 : refusal?.code === 300 ? 401 : 400), refused(refusal ?? new Refusal('服务器开小差了，请稍后再试')))
  })

  app.addHook('onRequest', async (request, reply) => {
    reply.header('x-content-type-options', 'nosniff')
    const { origin } = request.headers
    if (!origin || !settings.allowedOrigins.includes(origin)) return
    reply.header('access-control-allow-origin', origin).header('vary', 'origin')
    if (request.method === 'OPTIONS') {
      reply
        .header('access-control-allow-headers', 'content-type, token, userid, requestid, moment')
        .header('access-control-max-age', '86400')
      return reply.status(204).send()
    }
  })

  const hold = openDoor()
  if (settings.trustProxy) app.addHook('onRequest', async (request, reply) => hold(senderOf(request.ip), reply.raw))
  else app.server.on('connection', (socket) => hold(senderOf(socket.remoteAddress ?? ''), socket))

  const places = new Places()
  /** The sender is known, and has room, before a byte of the body is read. */
  const enter = (operation?: Operation) => async (request: FastifyRequest, reply: FastifyReply) => {
    const { headers, ip } = request
    const user = accountOf(house.store, headers.token, house.clock())
    const length = headers['transfer-encoding'] ? MAX_UPLOAD_BYTES : Number(headers['content-length'] ?? 0)
    // What is only kept goes to the disk as it comes.
    if (user) await places.enter(reply.raw, user, senderOf(ip), operation ? length : 0)
    else if (!operation?.open) throw SIGNED_OUT
  }

  /**
   * Puts the form's file on the disk as it comes, for the time of the work on it. All parts are read: fields may stand
   * before or behind the file, and mean nothing here.
   */
  const withFile = <T>(request: FastifyRequest, work: (file: string, type: string) => T | Promise<T>) =>
    withDraft(settings, async (draft) => {
      let type: string | undefined
      for await (const part of request.parts())
        if (part.type === 'file') {
          type = part.mimetype
          await writeFile(draft, part.file)
        }
      return type === undefined ? undefined : work(draft, type)
    })

  for (const operation of routes) {
    const handler = async (request: FastifyRequest, reply: FastifyReply) => {
      const answer = await run(house, operation, {
        token: request.headers.token,
        requestId: request.headers.requestid,
        moment: request.headers.moment,
        address: senderOf(request.ip),
        id: (request.params as { id?: string }).id,
        query: request.query as Record<string, unknown>,
        body: request.body,
        picture: operation.picture && request.isMultipart() ? await withFile(request, (file) => readFileSync(file)) : undefined,
      })
      // Pictures are kept for a year, and were this account's.
      if (LEAVING.has(`${operation.kind}/${operation.end}`)) reply.header('clear-site-data', '"cache"')
      if (!(answer instanceof FileReply)) return json(reply, answer)
      return reply
        .header('content-type', answer.type)
        .header('cache-control', 'no-store')
        .header('content-disposition', `attachment; filename*=UTF-8''${encodeURIComponent(answer.fileName)}`)
        .send(answer.bytes)
    }
    const path = `${BASE}/modules/${operation.kind}/${operation.end}`
    const config: object = { file: operation.file }
    const onRequest = enter(operation)
    const preHandler = (_request: FastifyRequest, reply: FastifyReply) => places.round(reply.raw)
    for (const url of [path, `${path}/:id`])
      app.route({ method: operation.verb, url, bodyLimit: bodyLimitOf(operation), onRequest, preHandler, handler, config })
  }

  for (const path of ['upload', 'uploadAndCompress'])
    app.post(`${BASE}/common/${path}`, { onRequest: enter() }, async (request, reply) => {
      const user = accountOf(house.store, request.headers.token, house.clock())
      // A video has to be sent as one: under a picture's name it would stand in a record as a broken picture.
      const fileName = await withFile(request, (file, type) => keepPicture(house, user, file, type.startsWith('video/')))
      if (!fileName) throw new Refusal('请选择图片')
      return json(reply, JSON.stringify({ code: 200, msg: '上传成功', fileName }))
    })

  app.get(`${BASE}/calendar/:address`, async (request, reply) => {
    const user = accountOfFeed(house, (request.params as { address: string }).address.replace(/\.ics$/, ''))
    if (!user) return reply.callNotFound()
    return reply
      .header('cache-control', 'no-cache')
      .type('text/calendar; charset=utf-8')
      .send(await feedOf(house, user))
  })

  /** Pictures are fetched without a sign-in, and drawn into canvases that are read back. */
  const pictureHeaders = (reply: { setHeader(name: string, value: string): unknown }) =>
    void reply.setHeader('access-control-allow-origin', '*')
  await app.register(serveFiles, {
    root: join(settings.dataDir, 'profile/upload'),
    prefix: `${BASE}/profile/upload/`,
    maxAge: YEAR,
    immutable: true,
    index: false,
    setHeaders: pictureHeaders,
  })

  const appDir = versions?.newest
  const page = appDir && join(appDir, 'index.html')
  if (appDir && page && existsSync(page)) {
    const policyFor = contentPolicy(readFileSync(page, 'utf8'))
    app.addHook('onSend', async ({ headers }, reply) => {
      const isPage = String(reply.getHeader('content-type')).startsWith('text/html')
      if (isPage) reply.header('content-security-policy', policyFor(headers['user-agent']))
    })
    await app.register(serveFiles, {
      root: join(appDir, 'profile'),
      prefix: `${BASE}/profile/`,
      maxAge: YEAR / 12,
      index: false,
      decorateReply: false,
      setHeaders: pictureHeaders,
    })
    // It is known by the path of an upload, but comes with the app.
    app.get(BASE + MATTER_PICTURE, (_, reply) => reply.sendFile('icon/clipboard.svg', join(appDir, 'profile')))
    const appFiles = {
      decorateReply: false,
      // Its own header would win over the ones below.
      cacheControl: false,
      // Built files carry a digest in their name; the page that names them is asked for anew.
      setHeaders: (reply: { setHeader(name: string, value: string): unknown }, path: string) =>
        void reply.setHeader('cache-control', /[\\/]assets[\\/]/.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache'),
    }
    await app.register(serveFiles, { root: appDir, prefix: '/', preCompressed: true, wildcard: false, ...appFiles })
    const earlier = versions.earlier.map((version) => join(version, 'assets'))
    if (earlier.length) await app.register(serveFiles, { root: earlier, prefix: '/assets/', index: false, ...appFiles })
  }

  app.setNotFoundHandler((request, reply) => {
    if (request.url.startsWith(`${BASE}/modules/`))
      return json(reply.status(200), JSON.stringify({ code: 500, msg: '没有这个操作', data: null }))
    // Every screen has an address; the app finds the screen itself.
    const isPage = request.method === 'GET' && /^\/($|\?|pages\/|my-components\/)/.test(request.url)
    if (isPage && page && existsSync(page))
      return reply.header('cache-control', 'no-cache').type('text/html; charset=utf-8').send(readFileSync(page))
    return reply.status(404).type('text/plain; charset=utf-8').send('找不到')
  })

  const unfollow = settings.tlsCert && followCertificate(app.server as unknown as HttpsServer, settings)
  app.addHook('onClose', async () => {
    if (unfollow) unfollow()
    house.store.close()
  })
  return app
}
