import { computed } from 'vue'

interface Choice {
  id: number
}
interface Options<R, O> {
  /** The user's categories. Undefined until they are loaded. */
  rows: () => readonly R[] | undefined
  /** The category that the record was stored with. */
  own: () => O | undefined
  /** The id that is chosen in the form. */
  chosen: () => number
  /** Whether a new record starts with the first category. */
  first?: boolean
}

/**
 * The categories that a form offers, and the one that is saved. If the record's category was deleted, the record keeps it, and it
 * is offered with the others. If the user chooses a category here and then deletes it, the record's own one is used again.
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
