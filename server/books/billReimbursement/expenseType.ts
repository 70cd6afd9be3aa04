import { expenseType } from '../../../model/books/billReimbursement'
import { isGiven, readId } from '../../call'
import { iconUrl } from '../../common/iconCatalogue'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

/** Each has a picture, and the emoji that looks the same. */
const FIRST_CLASSES = [
  ['交通', 'taxi', 23],
  ['餐饮', 'steaming-bowl', 10],
  ['住宿', 'bed', 33],
  ['差旅', 'airplane', 27],
  ['办公', 'printer', 45],
  ['通讯', 'mobile-phone', 40],
  ['医疗', 'pill', 75],
  ['快递', 'package', 78],
  ['其他', 'money-bag', 80],
] as const

export default ownedKind(expenseType, {
  order: sql`"id"`,
  hidden: true,
  handlers: {
    /** An account gets its first categories with its first request. Deleted ones are only hidden, so they don't come back. */
    appList(call, kind) {
      if (!call.store.one(sql`SELECT 1 FROM "expenseType" WHERE "userId" = ${call.user}`))
        call.writeIfRoom((call) =>
          FIRST_CLASSES.forEach(([name, drawing, remark]) => kind.insert(call, { name, remark, icon: iconUrl(drawing) })),
        )
      return kind.list(call)
    },
    /** If the user chooses another emoji, it replaces the picture. */
    appUpdate(call, kind) {
      const { input } = call
      const stored = readId(input.id) ? kind.own(call, call.id) : undefined
      const isSame = !isGiven(input.remark) || Number(input.remark) === stored?.remark
      return kind.save(call, { ...input, icon: isSame ? stored?.icon : '' })
    },
  },
})
