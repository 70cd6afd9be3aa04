import { Refusal } from '../model/refusal'
import type { Call } from './call'

/* Ready-made rows that a user copies into his own. They stand in the book's code, not in the database. */

const MOST = 500

/** Gives each template its place as `id` and `seq`; new ones are added at the end. */
export const numberTemplates = <T extends object>(rows: readonly T[]) => rows.map((row, i) => ({ id: i + 1, seq: i + 1, ...row }))

/** The rows that an import sends, in their order. */
export function importedRows({ list }: Call) {
  if (!list.length) throw new Refusal('请先选择要导入的模板')
  if (list.length > MOST) throw new Refusal(`一次最多导入${MOST}条`)
  return list
}
