import { watch } from 'vue'
import { useScreen } from './useScreen'

/** For a form that has no `useEditor`: what was typed outlasts a reload, and goes with the screen. Never for secrets. */
export function keptOverReload<F extends object>(form: F): F {
  const { note, onUnload } = useScreen()
  const typed = note<F>('typed')
  Object.assign(form, typed.read())
  watch(form, typed.write)
  onUnload(typed.drop)
  return form
}
