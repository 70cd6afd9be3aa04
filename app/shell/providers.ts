import { hideLoading, showLoading } from './notice'
import { plugin } from './plugins'

/** The apps that can vouch for their user. */
export const providers = {
  qq: { title: 'QQ', packageName: 'com.tencent.mobileqq', scheme: 'mqq://' },
  wx: { title: '微信', packageName: 'com.tencent.mm', scheme: 'weixin://' },
} as const
export type ProviderName = keyof typeof providers

/** What a provider tells about its user; the server asks it with the code who that really is. */
interface Vouched {
  code: string
  name: string
  avatar: string
  sex: 0 | 1
}

/** Only the phone's own part of the app can talk to them. */
export const canAskProviders = () => !!plugin('SignIn')
export const isInstalled = (name: ProviderName) => plugin('SignIn')?.isInstalled(providers[name]) ?? false

/**
 * Has the provider vouch for the user, and hands that to `send`. The loading text stands until it has
 * answered. Gives nothing when the user or the provider declined.
 */
export async function askProvider<T>(name: ProviderName, during: string, send: (vouched: Vouched) => Promise<T>): Promise<T | undefined> {
  const door = plugin('SignIn')
  try {
    const proof = await door?.signIn(name)
    if (!door || !proof) return
    showLoading(during, true)
    const { nickname, nickName, figureurl_qq, avatarUrl, gender } = await door.userInfo(name)
    return await send({
      code: proof.code ?? proof.access_token ?? '',
      name: nickname ?? nickName ?? '',
      avatar: figureurl_qq ?? avatarUrl ?? '',
      sex: gender === '男' ? 0 : 1,
    })
  } catch {
    // Declined, cancelled or not reachable: the provider's own screen has said so.
    return
  } finally {
    hideLoading()
  }
}
