type Row = { id: number | string }

/** The whole list after some of its rows were sorted. The sorted rows share the places that they had before. */
export function mergeOrder<T extends Row>(all: readonly T[], moved: readonly Row[]): T[] {
  const rows = new Map<Row['id'], T>(all.map((row) => [row.id, row]))
  const sorted = moved.flatMap(({ id }) => rows.get(id) ?? []).values()
  const ids = new Set(moved.map(({ id }) => id))
  return all.map((row) => (ids.has(row.id) ? sorted.next().value! : row))
}
