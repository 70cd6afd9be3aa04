import { expect, test } from 'vitest'
import { type AskProvider, openProviders } from './provider'
import type { Settings } from '../settings'

const settings = { wechatAppId: 'wx1', wechatAppSecret: 's', qqAppId: '77' } as Settings

test.each<['wx' | 'qq', object, object | string]>([
  ['wx', { openid: 'o', unionid: 'u' }, { openId: 'o', unionId: 'u' }],
  ['wx', { openid: 'o' }, { openId: 'o', unionId: 'o' }],
  ['wx', { errcode: 40029, errmsg: 'invalid code' }, '微信授权失败，请重试'],
  ['qq', { client_id: 77, openid: 'o', unionid: 'u' }, { openId: 'o', unionId: 'u' }],
  ['qq', { client_id: '78', openid: 'o', unionid: 'u' }, 'QQ授权失败，请重试'],
])('the reply %s leads to %j', async (way, answer, identity) => {
  const providers = openProviders(settings, (async () => answer) as AskProvider)
  const result = await providers[way]('proof').catch((error: Error) => error.message)
  expect(result).toEqual(identity)
  expect(await providers[way]('').catch((error: Error) => error.message)).toMatch('授权失败')
})

test("a provider that can't be reached confirms nobody", async () => {
  const providers = openProviders(settings, () => Promise.reject(new Error('no network')))
  await expect(providers.wx('proof')).rejects.toThrow('微信授权失败，请重试')
})
