import { ref, watch } from 'vue'
import { signedInUser } from '@/shell/storage'
import { useLeaveQuestion } from './useLeaveQuestion'
import { useScreen } from './useScreen'

/**
 * For a form that has no `useEditor`: what was typed outlasts a reload, and goes with the screen. Never for secrets.
 * With `isUnsaved` it isn't left behind without a question while that says so.
 */
export function keptOverReload<F extends object>(form: F, isUnsaved?: (form: F) => boolean): F {
  const { note, onSaved, onUnload } = useScreen()
  const typed = note<F>(`form-${signedInUser()?.id}`)
  const isSaved = ref(false)
  const question = isUnsaved && useLeaveQuestion(form, () => !isSaved.value && isUnsaved(form))
  const unsaved = typed.read()
  // Before it is filled in: it is the user's.
  if (unsaved && question) question.isTouched.value = true
  Object.assign(form, unsaved)
  watch(form, typed.write)
  // A reload before the screen has gone must not offer the saved form a second time.
  onSaved(typed.drop)
  onSaved(() => (isSaved.value = true))
  onUnload(typed.drop)
  return form
}
