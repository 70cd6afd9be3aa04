import { type AndroidWidgetName, plugin } from '@/shell/plugins'
import { system } from '@/shell/system'

/*
 * The connection to the home-screen widgets. Those of iPhone and Mac show what the app passes to them, which is a snapshot of the
 * records that a list has just loaded. Those of Android are only told to load again. On other devices, or without the plug-in,
 * nothing happens. The feed of a book is a file next to its screens,
 *
 *   export const drinkWidget = widgetFeed('DrinkWidget', 'syncDrinkData', drinkSnapshot, { android: 'Drink' })
 *
 * and its screen calls `useWidget(drinkWidget)` once and `drinkWidget.sync(…)` after each load.
 */

export interface WidgetUser {
  id: number | string
  accessToken?: string
}

interface FeedOptions<A extends unknown[]> {
  /** The Android plug-in that is told to load again after each sync. */
  android?: AndroidWidgetName
  /** Finds the user in the arguments. Without this, the user from the last `updateAuth` is sent. */
  userOf?: (...data: A) => WidgetUser | undefined
  /** Whether the account's id is sent as it is stored, not as text. */
  plainId?: boolean
  /** What the log says if a snapshot wasn't accepted, and if a refresh has failed. */
  warnings?: { sync: string; refresh: string }
}

export const takesSnapshots = () => system.platform === 'ios' || system.platform === 'mac'

/** `build` makes the snapshot from the arguments of `sync`. It only runs if there is a widget for it. */
export function widgetFeed<A extends unknown[]>(
  name: string,
  call: `sync${string}`,
  build: (...data: A) => object,
  { android, userOf, plainId = false, warnings }: FeedOptions<A> = {},
) {
  let kept: WidgetUser | undefined

  /** An error in a widget must not affect the screen. */
  function attempt(method: string, step: () => void, warning = `[${name}] ${method} failed:`) {
    try {
      step()
    } catch (error) {
      console.warn(warning, error)
    }
  }
  function push(method: string, data: () => object, warning?: string) {
    if (!takesSnapshots()) return
    attempt(method, () => plugin('TimelineWidget')?.[method]?.(data(), (reply) => console.log(`[${name}]`, method, reply)), warning)
  }
  const authOf = (user?: WidgetUser) => ({ token: user?.accessToken || '', userId: plainId ? user?.id || '' : String(user?.id || '') })

  return {
    /** After a sign-out the feed forgets the user. */
    updateAuth(user: WidgetUser | undefined) {
      kept = user
      if (user) push('updateAuth', () => authOf(user))
    },
    reload: () => push('reload', () => ({})),
    sync(...data: A) {
      if (android && system.platform === 'android') attempt('refreshData', () => plugin(android)?.refreshData?.(), warnings?.refresh)
      const user = userOf ? userOf(...data) : kept
      if (user || !userOf) push(call, () => ({ data: JSON.stringify(build(...data)), ...authOf(user) }), warnings?.sync)
    },
  }
}
