import { height } from '../../../model/books/weight'
import type { Call } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

const makeCurrent = ({ store, user }: Call, id: number) =>
  store.run(sql`UPDATE "height" SET "checked" = ("id" = ${id}) WHERE "userId" = ${user}`)

/** At most one member is the current one. If that member is deleted, the first one becomes the current one. */
export default ownedKind(height, {
  order: sql`"id"`,
  handlers: {
    appUpdate(call, kind) {
      const id = kind.save(call, call.input)
      if (kind.own(call, id).checked) makeCurrent(call, id)
      return id
    },
    appChecked: (call, kind) => void makeCurrent(call, kind.own(call, call.id).id),
    appDelete(call, kind) {
      const { id, checked } = kind.own(call, call.id)
      kind.remove(call, id)
      const first = kind.find(call)
      if (checked && first) makeCurrent(call, first.id)
      return id
    },
  },
})
