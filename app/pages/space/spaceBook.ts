import type { Kinds } from '@model/kinds'
import { space } from '@model/books/space'
import type { TextBook } from '@/use/outbox'
import { $api } from '@/utils/api'

/** A space is saved when its page closes. */
export const spaceBook: TextBook<Pick<Kinds['space'], 'name' | 'level' | 'remark'>> = {
  kind: 'space',
  record: space,
  fields: ['name', 'level', 'remark'],
  isBlank: ({ name }) => !name,
  read: (id) => $api.detailSpace({ id }),
  send: $api.updateSpace,
  unsent: '空间未保存，连上网络后会自动保存',
  neverEmpty: 'name',
  savesAtEnd: true,
}
