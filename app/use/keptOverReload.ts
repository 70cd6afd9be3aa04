import { watch } from 'vue'
import { signedInUser } from '@/shell/storage'
import { useScreen } from './useScreen'

/** For a form that has no `useEditor`: what was typed outlasts a reload, and goes with the screen. Never for secrets. */
export function keptOverReload<F extends object>(form: F): F {
  const { note, onSaved, onUnload } = useScreen()
  const typed = note<F>(`form-${signedInUser()?.id}`)
  Object.assign(form, typed.read())
  watch(form, typed.write)
  // A reload before the screen has gone must not offer the saved form a second time.
  onSaved(typed.drop)
  onUnload(typed.drop)
  return form
}
