import { enable as enablePreload } from 'workbox-navigation-preload'
import { PrecacheController } from 'workbox-precaching'
import { NavigationRoute, registerRoute } from 'workbox-routing'
import { NetworkOnly } from 'workbox-strategies'
import { WITHOUT_CONNECTION } from '../shell/startMark'

/*
 * The service worker: it keeps the app's own files on the phone, so that the app starts and every screen opens without
 * a connection. Replies, uploads, feeds and exports pass it by. Each version has a cache of its own, which is filled
 * whole before it counts.
 */

/** Put in by the build. Files without a digest in their name have a `revision` and are checked by their `integrity`. */
declare const FILES: { url: string; revision: string | null; integrity?: string }[]
/** Where the texts among them come in one piece: an object of texts by their URLs. */
declare const TEXTS: string
declare const VERSION: string

interface LifeEvent extends Event {
  waitUntil(work: Promise<unknown>): void
}
interface Worker {
  addEventListener(type: 'install' | 'activate', hook: (event: LifeEvent) => void): void
  skipWaiting(): Promise<void>
  clients: { claim(): Promise<void> }
}
const worker = self as unknown as Worker

/** A server that says nothing for so long is out of reach: a phone that left its house's network would wait a minute. */
const PATIENCE_SECONDS = 2

const files = new PrecacheController({ cacheName: VERSION })
files.addToCacheList(FILES)
const keyOf = (url: string) => files.getCacheKeyForURL(url)

const TYPES: Record<string, string> = { js: 'text/javascript', css: 'text/css', svg: 'image/svg+xml', json: 'application/json' }

async function fetchTexts() {
  const reply = await fetch(TEXTS, { cache: 'no-store' })
  if (!reply.ok) throw new Error(`${TEXTS}: ${reply.status}`)
  const cache = await caches.open(VERSION)
  const keep = (url: string, text: string) =>
    cache.put(keyOf(url)!, new Response(text, { headers: { 'content-type': `${TYPES[url.split('.').pop()!]}; charset=utf-8` } }))
  await Promise.all(Object.entries<string>(await reply.json()).map(([url, text]) => keep(url, text)))
}

worker.addEventListener('install', (event) => {
  // What isn't there yet, it fetches one by one.
  const install = () => files.install(event as Parameters<typeof files.install>[0])
  // Nobody has to close the app for it: pages of the version before go on with their own files.
  event.waitUntil(
    fetchTexts()
      .then(install)
      .then(() => worker.skipWaiting()),
  )
})

/** The one before stays for pages that are open. */
async function forgetOldVersions() {
  const before = (await caches.keys()).filter((name) => name.startsWith('tessaly-') && name !== VERSION)
  await Promise.all(before.slice(0, -1).map((name) => caches.delete(name)))
}
worker.addEventListener('activate', (event) => event.waitUntil(forgetOldVersions().then(() => worker.clients.claim())))
enablePreload()

// Built files carry a digest in their name: whichever version has one, it is the right one.
registerRoute(
  ({ url, sameOrigin }) => sameOrigin && (url.pathname.startsWith('/assets/') || keyOf(url.href)),
  async ({ url, request }) => (await caches.match(keyOf(url.href) ?? url.href)) ?? fetch(request),
)

/** The page as it was kept. It says so itself: the app then doesn't wait for replies that won't come. */
async function keptPage(): Promise<Response> {
  const page = (await caches.match(keyOf(new URL('/index.html', location.href).href)!))!
  const headers = new Headers(page.headers)
  headers.delete('content-encoding')
  headers.delete('content-length')
  return new Response((await page.text()).replace('<html', `<html ${WITHOUT_CONNECTION}`), { headers })
}

const server = new NetworkOnly({ networkTimeoutSeconds: PATIENCE_SECONDS })
registerRoute(
  new NavigationRoute(
    async (options) => {
      const page = await server.handle(options).catch(() => undefined)
      // For a server that is gone a proxy answers, and in Firefox the preload, with an error in place of a page.
      return page && page.type !== 'error' && page.status < 500 ? page : keptPage()
    },
    { allowlist: [/^\/($|\?|pages\/|my-components\/)/] },
  ),
)
