/** The id of a record that lives on the phone: the time in milliseconds; past every id in the list, should the clock have been set back. */
export const newId = (list: readonly { id: string }[], now: Date) =>
  String(list.reduce((id, row) => Math.max(id, (+row.id || 0) + 1), +now))
