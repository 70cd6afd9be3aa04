import type { App } from 'vue'
import { toast } from './notice'

/* The app's own files are loaded when they are first needed. If one can't be loaded, the user is told why the tap did nothing. */

const unavailable = new WeakSet<object>()
/** Stylesheets that couldn't be loaded. The bundler's loader requests each one only once. */
const missing = new Set<HTMLLinkElement>()

export function watchFiles() {
  addEventListener('vite:preloadError', ({ payload }) => unavailable.add(payload))
  addEventListener('error', ({ target }) => target instanceof HTMLLinkElement && target.rel === 'stylesheet' && missing.add(target), true)
  addEventListener('unhandledrejection', (event) => reportIfUnavailable(event.reason) && event.preventDefault())
}
/** Most taps are handled by components, and their errors never reach the window. */
export function watchFilesOf(app: App) {
  app.config.errorHandler = (error) => reportIfUnavailable(error) || console.error(error)
}

function reportIfUnavailable(error: unknown): boolean {
  if (!(error instanceof Object && unavailable.has(error))) return false
  toast('网络请求失败')
  void isOutdated().then((outdated) => outdated && location.reload())
  return true
}

/** For work that the user hasn't asked for. If its file can't be loaded, nothing is shown, and the work waits for its next chance. */
export async function quietly(work: Promise<unknown>) {
  try {
    await work
  } catch (error) {
    if (!(error instanceof Object && unavailable.has(error))) throw error
  }
}

/** Whether the server has a newer version than the running one. The files of the running one may then disappear at any time. */
export async function isOutdated(): Promise<boolean> {
  const start = document.querySelector('script[type=module]')!.getAttribute('src')!
  const page = await fetch('/').then(
    (reply) => reply.text(),
    () => '',
  )
  return page.includes('type="module"') && !page.includes(start)
}

export const askForMissingStyles = () => Promise.all([...missing].map(askAgain))

function askAgain(link: HTMLLinkElement): Promise<unknown> {
  missing.delete(link)
  const next = link.cloneNode() as HTMLLinkElement
  link.replaceWith(next)
  return new Promise((done, fail) => {
    next.onload = done
    next.onerror = () => {
      const error = new Error(`no stylesheet ${next.href}`)
      unavailable.add(error)
      fail(error)
    }
  })
}
