import { type Address, isScreen } from '@/pages'

const LINK = 'vidodezizo://widget/open'

/** What a tap on a home-screen widget should open: a screen with its parameters, and a part of that screen. */
export interface WidgetLink {
  path: string
  section: string
}

/** Reads a link. If it isn't one, or is damaged, the result is empty. */
export function pathFromWidgetRaw(raw: string): WidgetLink {
  const values = new Map<string, string>()
  if (raw.startsWith(LINK))
    try {
      for (const pair of (raw.split('?')[1] ?? '').split('&')) {
        const [name = '', ...value] = pair.split('=')
        if (name) values.set(decodeURIComponent(name), decodeURIComponent(value.join('=')))
      }
    } catch {
      values.clear()
    }
  return { path: values.get('path') ?? '', section: values.get('section') ?? '' }
}

export const getRoutePathOnly = (path: string) => path.split('?')[0]!

const isPlain = (value: string) => /^[\p{L}\p{N} _:.,-]{0,64}$/u.test(value)

/**
 * Returns the screen and its parameters, or undefined. Any web page can open such a link, and some editors save when they close.
 * So a link may only name a screen of the app and contain plain values, but no HTML and no records.
 */
export function widgetTarget({ path, section }: WidgetLink): { route: Address; params: Record<string, string> } | undefined {
  const route = getRoutePathOnly(path)
  const params = Object.fromEntries(new URLSearchParams(path.slice(route.length)))
  if (!route.startsWith('/pages/') || !isScreen(route)) return
  return [...Object.values(params), section].every(isPlain) ? { route, params } : undefined
}
