import { type Content, readDefinitions } from '../../../model/books/markTimes/values'
import { type Store, sql } from '../../store'

/**
 * Quick records used to take their units from their type. Each now stores the ones that it showed last: those of the field with
 * the same name, or if that was renamed, of the field in the same position.
 */
export function keepUnits(store: Store) {
  const quick = store.all<{ id: number; content: string; config: string }>(sql`SELECT "thingRecord"."id", "content", "config"
    FROM "thingRecord" JOIN "thing" ON "thing"."id" = "thingId" WHERE "thingRecord"."remark" = '' AND "content" <> ''`)
  for (const { id, content, config } of quick) {
    const fields = readDefinitions(config)
    const names = (JSON.parse(content) as Content).map((entry) => Object.keys(entry)[0] ?? '')
    const units = names.flatMap((name, place) => {
      const there = fields.length === names.length && !names.includes(fields[place]!.name) ? fields[place] : undefined
      const unit = name && (fields.find((field) => field.name === name) ?? there)?.unit
      return unit ? [[name, unit]] : []
    })
    if (units.length) store.run(sql`UPDATE "thingRecord" SET "units" = ${JSON.stringify(Object.fromEntries(units))} WHERE "id" = ${id}`)
  }
}
