import { Refusal } from '../model/refusal'

/** Whom a sign-in provider vouches for. */
export interface Identity {
  openId: string
  unionId: string
}
/** Turns the code or token that the provider gave the app into an identity, by asking the provider. */
export type Provider = (proof: string) => Promise<Identity>

/** No app id and secret are set: nobody can vouch for anybody. */
export const notConfigured =
  (title: string): Provider =>
  async () => {
    throw new Refusal(`${title}登录未开通`)
  }
