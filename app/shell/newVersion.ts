import { isOutdated } from './appFiles'
import { backHolder } from './backKey'
import { openDialogs } from './dialogs'
import { stack, topScreen } from './router'

const HOUR = 3_600_000

/** The worker downloads the whole app, and each newer version. Browsers only allow it over https and on localhost. */
export function keepFilesOnPhone() {
  if (import.meta.env.PROD) void navigator.serviceWorker?.register('/worker.js').catch(() => {})
  followNewVersions()
}

/** Whether the user isn't in the middle of anything, such as typing, a timer or a question. */
const isAtRest = () =>
  !stack.value.length &&
  !openDialogs.length &&
  !backHolder(topScreen.value?.key) &&
  !document.activeElement?.matches('input, textarea, [contenteditable]')

/**
 * A phone may keep an app open for weeks. If there is a newer version, the app reloads when the user comes back to it and a tab
 * is shown.
 */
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
