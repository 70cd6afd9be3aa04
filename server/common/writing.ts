import { type Call, isGiven, readId } from '../call'
import { name, sql } from '../store'

/**
 * The id of the record that a save means. An editor names each text that it begins: the reply to the first
 * save may have been lost, and the text have changed since. 0 for a new one.
 */
export function idOfWriting({ store, user, input }: Call, kind: string): number {
  const id = readId(input.id)
  if (id || !isGiven(input.writingId)) return id
  return (
    store.one<{ id: number }>(sql`SELECT "id" FROM ${name(kind)} WHERE "userId" = ${user} AND "writingId" = ${String(input.writingId)}`)
      ?.id ?? 0
  )
}

/** What such a save changes: the name of the writing stays that of the record's first one. */
export function inputOfWriting(call: Call, kind: string): Call['input'] {
  const id = idOfWriting(call, kind)
  const { writingId: _, ...changes } = call.input
  return id ? { ...changes, id } : call.input
}
