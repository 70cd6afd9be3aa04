import { quietly } from './shell/appFiles'
import { whenReconnected } from './shell/connection'
import './shell/pageSearch'
import { lockAtStart, lockOnHide, lockOnShow, unlockIfOff } from './shell/lock'
import { system } from './shell/system'
import { pushWidgetAuth } from './utils/widgetAuth'
import { handleWidgetDeepLink, scheduleWidgetDeepLinkChecks } from './utils/widgetLinks'

/* The life of the app as a whole; the screens have each their own. */

/** Before anything is drawn. */
export async function appLaunches() {
  await lockAtStart()
  addEventListener('storage', unlockIfOff)
  addEventListener('newintent', () => void handleWidgetDeepLink(true))
  whenReconnected(sendUnsentTexts)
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
