import { type Address, isScreen } from '@/pages'

const LINK = 'vidodezizo://widget/open'

/** What a tap on a home-screen widget asks for: a screen with its query, and a part of that screen. */
export interface WidgetLink {
  path: string
  section: string
}

/** Reads the text of a link; one that is none, or is damaged, asks for nothing. */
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
 * The screen and its parameters, or undefined. Any web page can fire a link, and some editors save when they
 * close: so a link names a screen of the app and carries plain values, no HTML and no records.
 */
export function widgetTarget({ path, section }: WidgetLink): { route: Address; params: Record<string, string> } | undefined {
  const route = getRoutePathOnly(path)
  const params = Object.fromEntries(new URLSearchParams(path.slice(route.length)))
  if (!route.startsWith('/pages/') || !isScreen(route)) return
  return [...Object.values(params), section].every(isPlain) ? { route, params } : undefined
}
