import type { Kinds } from '@model/kinds'
import { space } from '@model/books/space'
import type { SelfSaving } from '@/use/outbox'
import { $api } from '@/utils/api'

/** A space is saved when its page closes. */
export const spaceSaving: SelfSaving<Pick<Kinds['space'], 'name' | 'level' | 'remark'>> = {
  kind: space,
  send: $api.updateSpace,
  unsent: '空间未保存，连上网络后会自动保存',
  neverEmpty: 'name',
}
