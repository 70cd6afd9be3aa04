/**
 * The id of a new record that is stored on the phone: the time in milliseconds, or the next number after all ids in the list, in
 * case the clock was set back.
 */
export const newId = (list: readonly { id: string }[], now: Date) =>
  String(list.reduce((id, row) => Math.max(id, (+row.id || 0) + 1), +now))

/** Puts the row in the place of the `old` one, or at the end if there is none. */
export const inPlaceOf = <R>(list: readonly R[], old: R | undefined, row: R): R[] =>
  old ? list.map((other) => (other === old ? row : other)) : [...list, row]

/** Gives the `old` record new values, or adds a new record at the end if there is none. */
export const withRow = <R extends { id: string }>(list: readonly R[], old: R | undefined, values: Omit<R, 'id'>, now: Date): R[] =>
  inPlaceOf(list, old, { ...(old ?? { id: newId(list, now) }), ...values } as R)
