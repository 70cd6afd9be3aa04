import { copyText } from './clipboard'
import { type SharedCard, plugin } from './plugins'

export type { SharedCard } from './plugins'

/** An app that a page is shared to, and where in it. */
export interface ShareTarget {
  provider: string
  scene?: string
}

/**
 * Hands a page to the phone's share service. A browser shows its own choice of apps; one that has none gets
 * the page's text on the clipboard. A cancel is told apart from a failure.
 */
export async function share(card: SharedCard, target: ShareTarget): Promise<'shared' | 'copied' | 'cancelled' | 'failed'> {
  const service = plugin('Share')
  const { title, summary, href } = card
  try {
    if (service) return (await new Promise<boolean>((done) => service.share({ ...card, ...target }, done))) ? 'shared' : 'failed'
    if (!navigator.share) {
      await copyText(`${title} ${summary} ${href}`, '链接已复制，发给好友吧')
      return 'copied'
    }
    await navigator.share({ title, text: summary, url: href })
    return 'shared'
  } catch (error) {
    if ((error as Error).name === 'AbortError') return 'cancelled'
    console.warn('The page was not shared:', error)
    return 'failed'
  }
}
