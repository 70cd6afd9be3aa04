import type { ExpenseType } from '@model/books/billReimbursement'
import type { Id } from '@model/kinds'
import { iconColorTables } from '@/common/iconColorTables'
import { type TextBook, Writing } from '@/use/writing'
import { $api } from '@/utils/api'

export const emojiOf = ({ remark }: Pick<ExpenseType, 'remark'>) => iconColorTables.icons[remark ?? -1]

/** A class is saved when its page closes. */
export const classBook: TextBook<Pick<ExpenseType, 'name' | 'remark'>> = {
  kind: 'expenseType',
  fields: ['name', 'remark'],
  isBlank: ({ name }) => !name.trim(),
  read: (id) => $api.detailExpenseType({ id }),
  send: $api.updateExpenseType,
  unsent: '分类未保存，连上网络后会自动保存',
  keepsStored: true,
  savesAtEnd: true,
}

/** The last class may still be on its way. */
export const loadClasses = (userId: Id) => Writing.rest(classBook).then(() => $api.listExpenseType({ userId }))
