import { isOutdated } from './appFiles'
import { backHolder } from './backKey'
import { openDialogs } from './dialogs'
import { stack, topScreen } from './router'

const HOUR = 3_600_000

/** The worker fetches the whole app, and each newer version, where the browser allows one: over https and on this machine. */
export function keepFilesOnPhone() {
  if (import.meta.env.PROD) void navigator.serviceWorker?.register('/worker.js').catch(() => {})
  followNewVersions()
}

/** Whether nothing is being typed, counted or asked. */
const isAtRest = () =>
  !stack.value.length &&
  !openDialogs.length &&
  !backHolder(topScreen.value?.key) &&
  !document.activeElement?.matches('input, textarea, [contenteditable]')

/** A phone may hold an app open for weeks. Coming back to a tab is the moment to begin anew with the server's version. */
function followNewVersions() {
  let askedAt = Date.now()
  let outdated = false
  document.addEventListener('visibilitychange', async () => {
    if (document.hidden || (!outdated && Date.now() - askedAt < HOUR)) return
    askedAt = Date.now()
    outdated ||= await isOutdated()
    if (outdated && isAtRest() && !document.hidden) location.reload()
  })
}
