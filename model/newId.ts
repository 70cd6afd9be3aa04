/** The id of a record that lives on the phone: the time in milliseconds; past every id in the list, should the clock have been set back. */
export const newId = (list: readonly { id: string }[], now: Date) =>
  String(list.reduce((id, row) => Math.max(id, (+row.id || 0) + 1), +now))

/** The list with the row in place of the `old` one; without one it comes last. */
export const inPlaceOf = <R>(list: readonly R[], old: R | undefined, row: R): R[] =>
  old ? list.map((other) => (other === old ? row : other)) : [...list, row]

/** The list with the new values in place of the `old` record's; without one it ends with a new record. */
export const withRow = <R extends { id: string }>(list: readonly R[], old: R | undefined, values: Omit<R, 'id'>, now: Date): R[] =>
  inPlaceOf(list, old, { ...(old ?? { id: newId(list, now) }), ...values } as R)
