import type { ExpenseType } from '@model/books/billReimbursement'
import type { Id } from '@model/kinds'
import { iconColorTables } from '@/common/iconColorTables'
import { $api } from '@/utils/api'

export const emojiOf = ({ remark }: Pick<ExpenseType, 'remark'>) => iconColorTables.icons[remark ?? -1]

/* The class editor saves as it closes, so its saves and what became of them outlive it. */
let saving: Promise<unknown> = Promise.resolve()
export const queueSave = (save: () => Promise<unknown>) => void (saving = saving.then(save))
/** What couldn't be saved, by account and class: it stands in the editor again when that is opened next. */
export const unsaved = new Map<string, { name: string; remark: number }>()

export const loadClasses = (userId: Id) => saving.then(() => $api.listExpenseType({ userId }))
