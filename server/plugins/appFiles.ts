import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import serveFiles from '@fastify/static'
import plugin from 'fastify-plugin'
import { MATTER_PICTURE } from '../../model/books/loveTime/time'
import type { Versions } from '../appVersions'
import { contentPolicy } from '../contentPolicy'
import { BASE } from '../operations'
import { sendJson } from './replies'

const MONTH_MS = 30 * 86_400_000

/**
 * Names the files of a screen in the page, so that they arrive while the app starts. Chromium keeps the compiled code of modules that
 * are preloaded as scripts. A phone that has the files in its service worker is better off if they are compiled while they are read.
 */
function preloading(files: string[], hasWorker: boolean): string {
  const script = hasWorker ? 'modulepreload' : 'preload" as="script'
  return files.map((file) => `<link rel="${file.endsWith('.js') ? script : 'preload" as="style'}" crossorigin href="/${file}">`).join('')
}

/** Serves the app: its page at the address of each screen, and the files that the page needs. */
export const appFiles = plugin(async (app, { versions }: { versions?: Versions }) => {
  const page = versions && join(versions.newest, 'index.html')
  const isBuilt = !!page && existsSync(page)
  const list = versions && join(versions.newest, '.screens')
  const filesOf: Record<string, string[]> = list && existsSync(list) ? JSON.parse(readFileSync(list, 'utf8')) : {}

  app.setNotFoundHandler((request, reply) => {
    if (request.url.startsWith(`${BASE}/modules/`))
      return sendJson(reply.status(200), JSON.stringify({ code: 500, msg: '没有这个操作', data: null }))
    // Every screen has an address. All of them get the same page, and the app then opens the right screen.
    const isScreen = request.method === 'GET' && /^\/($|\?|pages\/|my-components\/)/.test(request.url)
    if (isScreen && isBuilt) {
      const files = filesOf[new URL(request.url, 'http://app').pathname] ?? filesOf['/'] ?? []
      const links = preloading(files, 'service-worker-navigation-preload' in request.headers)
      const text = readFileSync(page, 'utf8').replace('<title>', `${links}$&`)
      return reply.header('cache-control', 'no-cache').type('text/html; charset=utf-8').send(text)
    }
    return reply.status(404).type('text/plain; charset=utf-8').send('找不到')
  })
  // This picture has a path like an upload, but comes with the app.
  app.get(BASE + MATTER_PICTURE, (_, reply) =>
    reply.header('cache-control', `public, max-age=${MONTH_MS / 1000}`).redirect(`${BASE}/profile/icon/clipboard.svg`),
  )
  if (!isBuilt) return

  const policyFor = contentPolicy(readFileSync(page, 'utf8'))
  app.addHook('onSend', async ({ headers, url }, reply) => {
    const isPage = String(reply.getHeader('content-type')).startsWith('text/html')
    if (isPage) reply.header('content-security-policy', policyFor(headers['user-agent']))
    // The names of built files contain a digest, so they can be stored for good. The page that refers to them is always requested
    // again.
    const isBuiltFile = url.startsWith('/assets/') && reply.statusCode < 400
    if (!url.startsWith(BASE)) reply.header('cache-control', isBuiltFile ? 'public, max-age=31536000, immutable' : 'no-cache')
  })

  await app.register(serveFiles, { root: join(versions.newest, 'profile'), prefix: `${BASE}/profile/`, maxAge: MONTH_MS, index: false })

  const ofVersion = { decorateReply: false, cacheControl: false }
  await app.register(serveFiles, { root: versions.newest, prefix: '/', index: false, preCompressed: true, wildcard: false, ...ofVersion })
  const earlier = versions.earlier.map((version) => join(version, 'assets'))
  if (earlier.length) await app.register(serveFiles, { root: earlier, prefix: '/assets/', index: false, ...ofVersion })
})
