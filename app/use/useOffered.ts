import { computed } from 'vue'

interface Choice {
  id: number
}
interface Options<R, O> {
  /** The user's own ones; undefined until they are known. */
  rows: () => readonly R[] | undefined
  /** What the record says of its own one. */
  own: () => O | undefined
  /** What is chosen in the form. */
  chosen: () => number
  /** A new record has the first of them until another is chosen. */
  first?: boolean
}

/**
 * The categories that a form offers, and the one that counts. A deleted one stays that of its record, and stands among
 * the others there. One that was chosen here and then deleted gives way to what the record had.
 *
 *   const { offered, chosen } = useOffered({ rows: () => types.value, own: () => …, chosen: () => form.type })
 *   page.saveForm($api.updateX, () => ({ type: chosen.value }))
 */
export function useOffered<R extends Choice, O extends Choice = R>({ rows, own, chosen, first }: Options<R, O>) {
  const has = (list: readonly Choice[], id: number) => list.some((row) => row.id === id)
  const offered = computed((): readonly (R | O)[] => {
    const [list, mine] = [rows() ?? [], own()]
    return mine?.id && rows() && !has(list, mine.id) ? [...list, mine] : list
  })
  return {
    offered,
    chosen: computed(() => {
      if (!rows() || has(offered.value, chosen())) return chosen()
      return own()?.id ?? ((first && rows()![0]?.id) || 0)
    }),
  }
}
