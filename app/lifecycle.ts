import './shell/pageSearch'
import { quietly } from './shell/appFiles'
import { whenReconnected } from './shell/connection'
import { events } from './shell/events'
import { lockAtStart, lockOnHide, lockOnShow, unlockIfOff } from './shell/lock'
import { storage } from './shell/storage'
import { system } from './shell/system'
import { pushWidgetAuth } from './utils/widgetAuth'
import { handleWidgetDeepLink, scheduleWidgetDeepLinkChecks } from './utils/widgetLinks'

/* The life of the app as a whole; the screens have each their own. */

/** Before anything is drawn. */
export async function appLaunches() {
  await lockAtStart()
  addEventListener('storage', unlockIfOff)
  startAnewForOthers()
  addEventListener('newintent', () => void handleWidgetDeepLink(true))
  whenReconnected(sendUnsentTexts)
}

/** Where another tab signs in somebody else, what stands here would be saved as his. The drafts wait for their own user. */
function startAnewForOthers() {
  const current = () => storage.getSync('user')?.id
  let userId = current()
  events.on('accountChanged', () => (userId = current()))
  addEventListener('storage', () => current() !== userId && location.replace('/'))
}

/** Its file may be missing as well where the connection was gone. */
const sendUnsentTexts = () => void quietly(import('./unsentTexts').then(({ sendFinishedTexts }) => sendFinishedTexts()))

/** Right after the launch, and whenever the app comes to the front again. */
export function appShows() {
  lockOnShow()
  scheduleWidgetDeepLinkChecks()
  // On Android the home grid hands the token over.
  if (system.platform !== 'android') setTimeout(pushWidgetAuth, 500)
  // Not while the first screen is on its way.
  setTimeout(sendUnsentTexts, 3000)
  setTimeout(() => quietly(import('./utils/ringing').then(({ ringToday }) => ringToday())), 3000)
}

export const appHides = lockOnHide
