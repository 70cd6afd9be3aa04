import { type ExpenseType, expenseType } from '@model/books/billReimbursement'
import type { Id } from '@model/kinds'
import { iconColorTables } from '@/common/iconColorTables'
import { type SelfSaving, restOf } from '@/use/selfSaving'
import { $api } from '@/utils/api'

export const emojiOf = ({ remark }: Pick<ExpenseType, 'remark'>) => iconColorTables.icons[remark ?? -1]

/** A class is saved when its page closes. */
export const classSaving: SelfSaving<Pick<ExpenseType, 'name' | 'remark'>> = {
  kind: expenseType,
  send: $api.updateExpenseType,
  unsent: '分类未保存，连上网络后会自动保存',
  neverEmpty: 'name',
}

/** The last category may still be on its way to the server. */
export const loadClasses = (userId: Id) => restOf(classSaving).then(() => $api.listExpenseType({ userId }))
