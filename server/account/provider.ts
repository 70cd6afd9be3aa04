import { Refusal } from '../../model/refusal'
import type { Settings } from '../settings'

/** The person whom a sign-in provider confirms. */
interface Identity {
  openId: string
  unionId: string
}
/** Asks the provider who has signed in. `proof` is the code or token that the provider gave to the app. */
export type Provider = (proof: string) => Promise<Identity>

type Answer = Record<string, string | number | undefined>
export type AskProvider = (url: string, query: Record<string, string>) => Promise<Answer>

const ask: AskProvider = async (url, query) => {
  const reply = await fetch(`${url}?${new URLSearchParams(query)}`, { signal: AbortSignal.timeout(10_000) })
  return (await reply.json()) as Answer
}

function provider(title: string, isConfigured: boolean, question: (proof: string) => Promise<Answer>): Provider {
  return async (proof) => {
    if (!isConfigured) throw new Refusal(`${title}登录未开通`)
    const { openid, unionid } = proof ? await question(proof).catch((): Answer => ({})) : {}
    if (!openid) throw new Refusal(`${title}授权失败，请重试`)
    // Only operators with several apps get a union id.
    return { openId: String(openid), unionId: String(unionid || openid) }
  }
}

export const openProviders = ({ wechatAppId, wechatAppSecret, qqAppId }: Settings, asks = ask) => ({
  wx: provider('微信', Boolean(wechatAppId && wechatAppSecret), (code) =>
    asks('https://api.weixin.qq.com/sns/oauth2/access_token', {
      appid: wechatAppId,
      secret: wechatAppSecret,
      code,
      grant_type: 'authorization_code',
    }),
  ),
  qq: provider('QQ', Boolean(qqAppId), async (token) => {
    const answer = await asks('https://graph.qq.com/oauth2.0/me', { access_token: token, unionid: '1', fmt: 'json' })
    // A token that the user gave to another app proves nothing here.
    return String(answer.client_id) === qqAppId ? answer : {}
  }),
})
