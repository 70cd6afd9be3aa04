import { watch } from 'vue'
import { useScreen } from './useScreen'

/**
 * What the user makes on a screen that a form has sent him to is his choice in that form. `rows` are what the form
 * offers (undefined while they aren't known); call the answer as he goes:
 * `const awaitMade = useMade(() => page.data.value, ({ id }) => (form.type = id))`
 */
export function useMade<T extends { id: number }>(rows: () => readonly T[] | undefined, choose: (made: T) => void) {
  let known: Set<number> | undefined
  let isBack = false
  function look() {
    const made = rows()?.findLast(({ id }) => !known!.has(id))
    if (!made) return
    known = undefined
    choose(made)
  }
  // They may have been read while the form was covered.
  useScreen().onShow(() => {
    isBack = !!known
    if (known) look()
  })
  watch(rows, (rows) => {
    if (!rows || !isBack || !known) return
    look()
    known = undefined
  })
  return () => void (known = rows() && new Set(rows()!.map(({ id }) => id)))
}
