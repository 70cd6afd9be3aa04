import { watch } from 'vue'
import { useScreen } from './useScreen'

/**
 * A form may send the user to another screen to create something, such as a category. What is created there is then chosen in the
 * form. `rows` are the choices of the form, or undefined while they aren't loaded. Call the returned function before that screen
 * is opened: `const awaitMade = useMade(() => page.data.value, ({ id }) => (form.type = id))`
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
  // The rows may have been loaded while the form was covered.
  useScreen().onShow(() => {
    isBack = !!known
    if (known) look()
  })
  watch(rows, (rows) => {
    if (!rows || !isBack || !known) return
    look()
    known = undefined
  })
  return () => {
    isBack = false
    known = rows() && new Set(rows()!.map(({ id }) => id))
  }
}
