import { type AndroidWidgetName, plugin } from '@/shell/plugins'
import { system } from '@/shell/system'

/*
 * The bridge to the home-screen widgets. Those of iPhone and Mac show what the app hands them: a snapshot
 * of the records that a list has just loaded. Those of Android are only told to fetch again. Elsewhere,
 * and without the plug-in, nothing happens. A book's feed is one file beside its screens,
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
  /** The Android plug-in that each sync asks to refresh. */
  android?: AndroidWidgetName
  /** The user among the arguments. Feeds without it send the one that `updateAuth` was last given. */
  userOf?: (...data: A) => WidgetUser | undefined
  /** The account's id travels as it is stored, not as text. */
  plainId?: boolean
  /** The feed's own words in the log for a snapshot that wasn't taken, and for a refresh that failed. */
  warnings?: { sync: string; refresh: string }
}

export const takesSnapshots = () => system.platform === 'ios' || system.platform === 'mac'

/** `build` makes the snapshot from the arguments of `sync`, and runs only where a widget takes it. */
export function widgetFeed<A extends unknown[]>(
  name: string,
  call: `sync${string}`,
  build: (...data: A) => object,
  { android, userOf, plainId = false, warnings }: FeedOptions<A> = {},
) {
  let kept: WidgetUser | undefined

  /** A widget's trouble is never the screen's. */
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
    /** Without a user the feed forgets the last one. */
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
