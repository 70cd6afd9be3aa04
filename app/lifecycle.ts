import './shell/pageSearch'
import { quietly } from './shell/appFiles'
import { whenReconnected } from './shell/connection'
import { events } from './shell/events'
import { lockAtStart, lockOnHide, lockOnShow, unlockIfOff } from './shell/lock'
import { storage } from './shell/storage'
import { system } from './shell/system'
import { pushWidgetAuth } from './utils/widgetAuth'
import { handleWidgetDeepLink, scheduleWidgetDeepLinkChecks } from './utils/widgetLinks'

/* What happens when the app starts, comes to the front or is hidden. Each screen has its own events for this. */

/** Runs before anything is drawn. */
export async function appLaunches() {
  await lockAtStart()
  addEventListener('storage', unlockIfOff)
  startAnewForOthers()
  addEventListener('newintent', () => void handleWidgetDeepLink(true))
  whenReconnected(sendUnsentTexts)
  // A tab that nobody has looked at yet rings, too. This waits until the first screen is loaded.
  setTimeout(ring, 3000)
  whenReconnected(ring)
}

/**
 * If another user signs in in another tab, what is open here would be saved for that user. So the app starts again, and each
 * draft waits for the user who has written it.
 */
function startAnewForOthers() {
  const current = () => storage.getSync('user')?.id
  let userId = current()
  events.on('accountChanged', () => (userId = current()))
  addEventListener('storage', () => current() !== userId && location.replace('/'))
}

/** Without a connection these files may be missing, too. */
const ring = () => void quietly(import('./utils/ringing').then(({ ringToday }) => ringToday()))
const sendUnsentTexts = () => void quietly(import('./unsentTexts').then(({ sendFinishedTexts }) => sendFinishedTexts()))

/** Runs right after the start, and whenever the app comes to the front again. */
export function appShows() {
  lockOnShow()
  scheduleWidgetDeepLinkChecks()
  // On Android the home grid passes the token to the widgets.
  if (system.platform !== 'android') setTimeout(pushWidgetAuth, 500)
  // This waits until the first screen is loaded.
  setTimeout(sendUnsentTexts, 3000)
}

export const appHides = lockOnHide
