import { copyText } from './clipboard'
import { type SharedCard, plugin } from './plugins'

export type { SharedCard } from './plugins'

/** The app that a page is shared to, and the place within it. */
export interface ShareTarget {
  provider: string
  scene?: string
}

export const SHARE_TARGETS = [
  { text: '微信', provider: 'weixin', scene: 'WXSceneSession', glyph: 'wechat-logo-fill', colour: 'green' },
  { text: '朋友圈', provider: 'weixin', scene: 'WXSceneTimeline', glyph: 'aperture-fill', colour: 'teal' },
  { text: 'QQ', provider: 'qq', scene: undefined, glyph: 'chat-circle-dots-fill', colour: 'blue' },
] as const

/**
 * Passes a page to the phone's share service. A browser shows its own list of apps. If it has none, the page's text is copied to
 * the clipboard. The result tells whether the user has cancelled.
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

const asDataUrl = (file: Blob) =>
  new Promise<string>((done, fail) => {
    const reader = Object.assign(new FileReader(), { onload: () => done(reader.result as string), onerror: fail })
    reader.readAsDataURL(file)
  })

/** The same for a picture. Not every browser can share one. */
export async function shareImage(
  picture: Blob,
  { provider, scene }: ShareTarget = { provider: '' },
): Promise<'shared' | 'cancelled' | 'unable' | 'failed'> {
  const service = plugin('Share')
  const files = [new File([picture], 'tessaly.png', { type: picture.type })]
  try {
    if (service) {
      const imageUrl = await asDataUrl(picture)
      return (await new Promise<boolean>((done) => service.share({ type: 'image', imageUrl, provider, scene }, done))) ? 'shared' : 'failed'
    }
    if (!navigator.canShare?.({ files })) return 'unable'
    await navigator.share({ files })
    return 'shared'
  } catch (error) {
    if ((error as Error).name === 'AbortError') return 'cancelled'
    console.warn('The picture was not shared:', error)
    return 'failed'
  }
}
