import { router } from '@/shell/router'
import { $api } from '@/utils/api'
import { link } from '../model/books/website'
import { memo } from '../model/books/memo'
import type { Call } from '../server/call'
import type { Demo } from '../server/demo'
import { ownedKind } from '../server/ownedKind'

/** This is never run. The type check fails as soon as it accepts one of these mistakes. */
export async function slips(call: Call, demo: Demo) {
  // @ts-expect-error no such field
  await $api.updateLink({ ulr: 5 })
  // @ts-expect-error no value of that field
  await $api.updateLink({ isTop: 'yes' })
  // @ts-expect-error no id
  await $api.deleteBankAssets({})
  // @ts-expect-error no such screen
  await router.open('/pages/poop/adPoop')
  // @ts-expect-error no such field in the reply
  ;(await $api.listSleep()).data.whatever.deep()
  // @ts-expect-error a reply that isn't declared
  ;(await $api.signOut()).data.whatever()

  // @ts-expect-error no such kind
  call.house.kind('lnik')
  // @ts-expect-error no such field
  call.house.kind('link').own(call, 1).ulr.trim()
  // @ts-expect-error no such field
  await demo.call('updateLink', { ulr: '' })
  // @ts-expect-error no such operation
  ownedKind(link, { handlers: { appLsit: () => [] } })
  // @ts-expect-error not the declared reply
  ownedKind(memo, { handlers: { appHistory: () => 5 } })
}
