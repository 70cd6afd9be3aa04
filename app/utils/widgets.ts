import { plugin } from '@/shell/plugins'
import { signedInUser } from '@/shell/storage'
import { system } from '@/shell/system'

/**
 * Hands what a record book shows to its home-screen widget, whole each time. Only iOS and macOS take
 * snapshots; elsewhere, and without the plug-in or a sign-in, nothing happens.
 */
export function syncWidget(call: `sync${string}Data`, snapshot: () => object) {
  if (system.platform !== 'ios' && system.platform !== 'mac') return
  const user = signedInUser()
  const widgets = plugin('TimelineWidget')
  if (!user || !widgets?.[call]) return
  const tag = `[${call.slice(4, -4) || 'Timeline'}Widget]`
  try {
    widgets[call]({ data: JSON.stringify(snapshot()), token: user.accessToken, userId: String(user.id) }, (reply) =>
      console.log(tag, call, reply),
    )
  } catch (error) {
    console.warn(tag, `${call} failed:`, error)
  }
}
