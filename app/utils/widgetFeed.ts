import { type Plugins, plugin } from '@/shell/plugins'
import { system } from '@/shell/system'

/*
 * Home-screen widgets of iPhone and Mac show what the app hands them: a snapshot of the records that a
 * list has just loaded. A feed is its call of the plug-in and a pure function that builds the snapshot.
 * Elsewhere, and without the plug-in, nothing happens.
 */

export interface WidgetUser {
  id: number | string
  accessToken?: string
}

interface FeedOptions<A extends unknown[]> {
  /** The user among the arguments. Feeds without it send the one that `updateAuth` was last given. */
  userOf?: (...data: A) => WidgetUser | undefined
  /** The account's id travels as it is stored, not as text. */
  plainId?: boolean
}

export function widgetFeed<A extends unknown[]>(
  name: string,
  call: string,
  build: (...data: A) => object,
  { userOf, plainId = false }: FeedOptions<A> = {},
) {
  let loaded: Plugins['TimelineWidget'] | undefined
  let kept: WidgetUser | undefined

  function push(method: string, data: () => object) {
    if (system.platform !== 'ios' && system.platform !== 'mac') return
    try {
      loaded ??= plugin('TimelineWidget')
      loaded?.[method]?.(data(), (reply) => console.log(`[${name}]`, method, reply))
    } catch (error) {
      console.warn(`[${name}] plugin not available:`, error)
    }
  }
  const authOf = (user?: WidgetUser) => ({ token: user?.accessToken || '', userId: plainId ? user?.id || '' : String(user?.id || '') })

  return {
    updateAuth(user: WidgetUser) {
      kept = user
      push('updateAuth', () => authOf(user))
    },
    reload: () => push('reload', () => ({})),
    sync(...data: A) {
      const user = userOf ? userOf(...data) : kept
      if (user || !userOf) push(call, () => ({ data: JSON.stringify(build(...data)), ...authOf(user) }))
    },
  }
}
