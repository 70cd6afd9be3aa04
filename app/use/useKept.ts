import { watch } from 'vue'
import { copyOf } from './edit/merge'
import { useDraft } from './useDraft'
import { registerUnsaved } from './unsaved'
import { useScreen } from './useScreen'

/** For a form that doesn't edit a record. What was typed survives a reload, and is deleted with the screen. Never use it for secrets. */
export function useKept<F extends object>(form: F, name = ''): F {
  const { place, onSaved } = useScreen()
  let start = JSON.stringify(form)
  const isUnsaved = () => JSON.stringify(form) !== start
  registerUnsaved(form, isUnsaved)
  const draft = useDraft({
    place: () => `${place} ${name}`,
    isUnsaved,
    state: () => copyOf(form),
    restore: (typed) => void Object.assign(form, typed),
    asks: 'never',
  })
  void draft.find()
  watch(form, draft.change, { deep: true })
  onSaved(() => {
    start = JSON.stringify(form)
    draft.keep()
  })
  return form
}
