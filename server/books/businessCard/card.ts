import { card, distinct, inOrder, mergeBackup } from '../../../model/books/businessCard'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql, within } from '../../store'

const MOST_AT_ONCE = 10_000

export default ownedKind(card, {
  check({ phone }) {
    if (!phone) throw new Refusal('请输入号码')
  },
  handlers: {
    appList: async (call, kind) => inOrder(await kind.rows(call)),
    /** Adds the contacts and the numbers that the cloud doesn't have yet. Nothing in the cloud is lost. */
    batchAdd(call, kind) {
      if (call.list.length > MOST_AT_ONCE) throw new Refusal(`一次最多备份${MOST_AT_ONCE}个联系人`)
      const sent = call.list.map(({ name, phone }) => ({
        name: card.fields.name.read(name) as string,
        phone: card.fields.phone.read(phone) as string,
      }))
      const { added, changed } = mergeBackup(kind.rows(call), distinct(sent))
      for (const { name, phone } of added) kind.insert(call, { name, phone })
      for (const { id, phone } of changed) kind.change(call, id, { phone })
      return added.length
    },
    appDeleteMore(call, kind) {
      const ids = String(call.input.ids ?? call.input['ids[]'] ?? '').split(/[[\]",]/)
      kind.removeAll(call, within(sql`"id"`, ids.map(readId)))
    },
  },
})
