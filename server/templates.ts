import { Refusal } from '../model/refusal'
import type { Call } from './call'

/* Ready-made rows that a user can copy. They are in the code of the book, not in the database. */

const MOST = 500

/** Numbers the templates with `id` and `seq`. New ones must be added at the end. */
export const numberTemplates = <T extends object>(rows: readonly T[]) => rows.map((row, i) => ({ id: i + 1, seq: i + 1, ...row }))

/** The rows that the user wants to import, in order. */
export function importedRows({ list }: Call) {
  if (!list.length) throw new Refusal('请先选择要导入的模板')
  if (list.length > MOST) throw new Refusal(`一次最多导入${MOST}条`)
  return list
}
