import { watch } from 'vue'
import { signedInUser } from '@/shell/storage'
import { useScreen } from './useScreen'

/**
 * For a form that has no `useEditor`: what was typed outlasts a reload, and goes with the screen. Never for secrets.
 * With `isUnsaved` it isn't left behind without a question while that says so.
 */
export function keptOverReload<F extends object>(form: F, isUnsaved?: (form: F) => boolean): F {
  const { note, asksWhile, onSaved, onUnload } = useScreen()
  const typed = note<F>(`form-${signedInUser()?.id}`)
  Object.assign(form, typed.read())
  watch(form, typed.write)
  let saved = ''
  if (isUnsaved) asksWhile(() => isUnsaved(form) && JSON.stringify(form) !== saved)
  onSaved(() => {
    saved = JSON.stringify(form)
    // A reload before the screen has gone must not offer the saved form a second time.
    typed.drop()
  })
  onUnload(typed.drop)
  return form
}
