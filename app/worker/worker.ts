import { enable as enablePreload } from 'workbox-navigation-preload'
import { PrecacheController } from 'workbox-precaching'
import { NavigationRoute, registerRoute } from 'workbox-routing'
import { NetworkOnly } from 'workbox-strategies'
import { WITHOUT_CONNECTION } from '../shell/startMark'

/*
 * The service worker. It stores the app's own files on the phone, so that the app can start and open every screen without a
 * connection. Replies, uploads, feeds and exports aren't stored. Each version has its own cache, which is only used once it is
 * complete. It also shows the app's notifications.
 */

/** Filled in by the build. Files without a hash in their name have a `revision`, and are checked by their `integrity`. */
declare const FILES: { url: string; revision: string | null; integrity?: string }[]
/** The address of one file that contains all the text files, as an object by their URLs. */
declare const TEXTS: string
declare const VERSION: string

interface LifeEvent extends Event {
  waitUntil(work: Promise<unknown>): void
}
interface InstallEvent extends LifeEvent {
  addRoutes?(route: { condition: { urlPattern: string }; source: 'cache' }): Promise<void>
}
interface NotificationEvent extends LifeEvent {
  notification: Notification
}
interface Worker {
  addEventListener(type: 'install', hook: (event: InstallEvent) => void): void
  addEventListener(type: 'activate', hook: (event: LifeEvent) => void): void
  addEventListener(type: 'notificationclick', hook: (event: NotificationEvent) => void): void
  skipWaiting(): Promise<void>
  clients: {
    claim(): Promise<void>
    matchAll(which: { type: 'window'; includeUncontrolled: true }): Promise<{ focus(): Promise<unknown> }[]>
    openWindow(url: string): Promise<unknown>
  }
}
const worker = self as unknown as Worker

/** After this time the server counts as unreachable. Otherwise a phone that has left its home network would wait for a minute. */
const PATIENCE_SECONDS = 2

const files = new PrecacheController({ cacheName: VERSION })
files.addToCacheList(FILES)
const keyOf = (url: string) => files.getCacheKeyForURL(url)

const TYPES: Record<string, string> = { js: 'text/javascript', css: 'text/css', svg: 'image/svg+xml', json: 'application/json' }

/** What all files take on the disk. */
const ROOM_BYTES = 12_000_000
/** Fails if the files don't fit on the phone. Otherwise a full phone would download them in vain at each start. */
async function checkRoom() {
  const cache = await caches.open('room')
  await cache.put('/room', new Response(new Uint8Array(ROOM_BYTES))).finally(() => cache.delete('/room'))
}

async function fetchTexts() {
  const reply = await fetch(TEXTS, { cache: 'no-store' })
  if (!reply.ok) throw new Error(`${TEXTS}: ${reply.status}`)
  const cache = await caches.open(VERSION)
  const keep = (url: string, text: string) =>
    cache.put(keyOf(url)!, new Response(text, { headers: { 'content-type': `${TYPES[url.split('.').pop()!]}; charset=utf-8` } }))
  await Promise.all(Object.entries<string>(await reply.json()).map(([url, text]) => keep(url, text)))
}

worker.addEventListener('install', (event) => {
  // Newer browsers take these files from the cache without waiting for this worker.
  void event.addRoutes?.({ condition: { urlPattern: '/assets/*' }, source: 'cache' })
  // This loads the files that are still missing, one by one.
  const install = () => files.install(event as Parameters<typeof files.install>[0])
  // The new version takes over without the app being closed. Pages of the previous version keep using its files.
  event.waitUntil(
    checkRoom()
      .then(fetchTexts)
      .then(install)
      .then(() => worker.skipWaiting()),
  )
})

/** The previous version is kept for pages that are still open. */
async function forgetOldVersions() {
  const before = (await caches.keys()).filter((name) => name.startsWith('tessaly-') && name !== VERSION)
  await Promise.all(before.slice(0, -1).map((name) => caches.delete(name)))
}
worker.addEventListener('activate', (event) => event.waitUntil(forgetOldVersions().then(() => worker.clients.claim())))
enablePreload()

/** A tap on a reminder leads to the app, which may have been closed in the meantime. */
async function showApp() {
  const [open] = await worker.clients.matchAll({ type: 'window', includeUncontrolled: true })
  await (open ? open.focus() : worker.clients.openWindow('/'))
}
worker.addEventListener('notificationclick', (event) => {
  event.notification.close()
  event.waitUntil(showApp())
})

// Built files have a hash in their name, so a file with the right name is right in whichever version it is found.
registerRoute(
  ({ url, sameOrigin }) => sameOrigin && (url.pathname.startsWith('/assets/') || keyOf(url.href)),
  async ({ url, request }) => (await caches.match(keyOf(url.href) ?? url.href)) ?? fetch(request),
)

/** The stored page. It has a mark that tells the app not to wait for replies. */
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
      // If the server can't be reached, a proxy may return an error instead of a page. In Firefox the preload does the same.
      return page && page.type !== 'error' && page.status < 500 ? page : keptPage()
    },
    { allowlist: [/^\/($|\?|pages\/|my-components\/)/] },
  ),
)
