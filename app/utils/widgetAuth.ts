import { events } from '@/shell/events'
import { ANDROID_WIDGETS, plugin } from '@/shell/plugins'
import { signedInUser } from '@/shell/storage'
import { system } from '@/shell/system'

const AGAIN_AFTER = 30_000
let pushed = { key: '', at: 0 }

/** Passes the signed-in user's token to the home-screen widgets, which send their own requests. */
export function pushWidgetAuth() {
  const user = signedInUser()
  if (!user?.accessToken) return
  if (system.platform === 'android') {
    for (const name of ANDROID_WIDGETS) plugin(name)?.setToken?.(user.accessToken, user.id)
    return
  }
  if (system.platform !== 'ios' && system.platform !== 'mac') return
  const key = `${user.id}:${user.accessToken}`
  const update = plugin('TimelineWidget')?.updateAuth
  if (!update || (pushed.key === key && Date.now() - pushed.at < AGAIN_AFTER)) return
  pushed = { key, at: Date.now() }
  try {
    update({ token: user.accessToken, userId: String(user.id) }, () => {})
  } catch {
    pushed.at = 0
    console.warn('[WidgetAuth] the widgets did not take the token')
  }
}

/** After a sign-out the widgets must forget the user, because anyone who holds the phone can see them. */
events.on('accountChanged', () => {
  if (signedInUser()) return
  pushed = { key: '', at: 0 }
  try {
    if (system.platform === 'android') for (const name of ANDROID_WIDGETS) plugin(name)?.setToken?.('', '')
    else if (system.platform === 'ios' || system.platform === 'mac') plugin('TimelineWidget')?.clearData?.({}, () => {})
  } catch {
    console.warn('[WidgetAuth] the widgets did not forget the account')
  }
})
