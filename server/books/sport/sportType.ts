import { type Sport, sportType } from '../../../model/books/sport/types'
import { Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { importedRows } from '../../templates'
import { templates } from './templates'

const kind = ownedKind(sportType, {
  order: sql`"seq", "id"`,
  hidden: true,
  handlers: {
    appTemplateList: () => templates,
    appImportTemplate(call, kind) {
      const ids = new Set(importedRows(call).map(({ id }) => readId(id)))
      const own = kind.rows(call)
      let seq = own.at(-1)?.seq ?? 0
      for (const id of ids) {
        const template = templates.find((template) => template.id === id)
        if (!template) throw new Refusal('模板不存在')
        // Another phone may have imported it in the meantime.
        if (!own.some(({ name }) => name.trim() === template.name)) kind.insert(call, { ...template, seq: ++seq })
      }
    },
  },
})
export default kind

/** Adds the sport to each row, even if the sport was deleted. */
export function withSport<R extends { sportId: number }>(rows: R[], call: Reading): (R & { sportType: Sport })[] {
  const sports = new Map<number, Sport>()
  for (const sportId of new Set(rows.map(({ sportId }) => sportId))) {
    const { id, name, colour, icon, config } = kind.read(call, sportId)
    sports.set(id, { id, name, colour, icon, config })
  }
  return rows.map((row) => ({ ...row, sportType: sports.get(row.sportId)! }))
}
