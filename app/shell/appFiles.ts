import type { App } from 'vue'
import { toast } from './notice'

/*
 * The app's own files come when they are first used. Where one can't be had, the user hears why nothing happens,
 * whichever tap asked for it.
 */

const unavailable = new WeakSet<object>()
/** Stylesheets that couldn't be had. The bundler's loader asks for each one only once. */
const missing = new Set<HTMLLinkElement>()

export function watchFiles() {
  addEventListener('vite:preloadError', ({ payload }) => unavailable.add(payload))
  addEventListener('error', ({ target }) => target instanceof HTMLLinkElement && target.rel === 'stylesheet' && missing.add(target), true)
  addEventListener('unhandledrejection', (event) => tellIfUnavailable(event.reason) && event.preventDefault())
}
/** Most taps are answered by components, whose errors never reach the window. */
export function watchFilesOf(app: App) {
  app.config.errorHandler = (error) => tellIfUnavailable(error) || console.error(error)
}

function tellIfUnavailable(error: unknown): boolean {
  if (!(error instanceof Object && unavailable.has(error))) return false
  toast('网络请求失败')
  void isOutdated().then((outdated) => outdated && location.reload())
  return true
}

/** For work that nobody asked for: where its file can't be had, it waits for its next chance without a word. */
export async function quietly(work: Promise<unknown>) {
  try {
    await work
  } catch (error) {
    if (!(error instanceof Object && unavailable.has(error))) throw error
  }
}

/** Whether the server has got a newer app since this one started: some day the files that this one asks for are gone. */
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
