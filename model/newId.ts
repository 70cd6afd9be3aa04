/** The id of a record that lives on the phone: the time in milliseconds; past every id in the list, should the clock have been set back. */
export const newId = (list: readonly { id: string }[], now: Date) =>
  String(list.reduce((id, row) => Math.max(id, (+row.id || 0) + 1), +now))

/** The list with the new values in place of the `old` record's; without one it ends with a new record. */
export const withRow = <R extends { id: string }>(list: readonly R[], old: R | undefined, values: Omit<R, 'id'>, now: Date): R[] =>
  old ? list.map((row) => (row === old ? { ...old, ...values } : row)) : [...list, { id: newId(list, now), ...values } as R]
