import { convert, height, isUnit, unitOf } from '../../../model/books/weight'
import type { Call } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

const makeCurrent = ({ store, user }: Call, id: number) =>
  store.run(sql`UPDATE "height" SET "checked" = ("id" = ${id}) WHERE "userId" = ${user}`)

/** At most one member is the current one; when he goes, the first takes his place. */
export default ownedKind(height, {
  order: sql`"id"`,
  children: { weight: 'personId' },
  ends: {
    appUpdate(call, kind) {
      const { unit, ...values } = call.input
      const before = call.id ? kind.own(call, call.id) : undefined
      const own = unitOf({ remark: Number(values.remark ?? before?.remark) })
      // The target stands in the member's unit, whichever device has typed the one or changed the other.
      if (Number(values.targetWeight) && isUnit(unit)) values.targetWeight = convert(Number(values.targetWeight), unit, own)
      if (values.targetWeight === undefined && before?.targetWeight) values.targetWeight = convert(before.targetWeight, unitOf(before), own)
      const id = kind.save(call, values)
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
