import { hideLoading, showLoading } from './notice'
import { plugin } from './plugins'

/** The apps that the user can sign in with. */
export const providers = {
  qq: { title: 'QQ', packageName: 'com.tencent.mobileqq', scheme: 'mqq://' },
  wx: { title: '微信', packageName: 'com.tencent.mm', scheme: 'weixin://' },
} as const
export type ProviderName = keyof typeof providers

/** What a provider returns about the user. The server uses the code to check who it really is. */
interface Vouched {
  code: string
  name: string
  avatar: string
  sex: 0 | 1
}

/** Only the installed app can reach them. */
export const canAskProviders = () => !!plugin('SignIn')
export const isInstalled = (name: ProviderName) => plugin('SignIn')?.isInstalled(providers[name]) ?? false

/**
 * Asks the provider to confirm who the user is, and passes the result to `send`. The loading text is shown until `send` is done.
 * Returns undefined if the user or the provider has refused.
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
    // It was refused or cancelled, or the provider can't be reached. The provider's own screen has told the user.
    return
  } finally {
    hideLoading()
  }
}
