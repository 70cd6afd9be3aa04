import { watch } from 'vue'
import { copyOf } from './merge'
import { useDraft } from './useDraft'
import { tellUnsaved } from './unsaved'
import { useScreen } from './useScreen'

/** For a form that edits no record: what was typed outlasts a reload, and goes with the screen. Never for secrets. */
export function useKept<F extends object>(form: F, name = ''): F {
  const { place, onSaved } = useScreen()
  let start = JSON.stringify(form)
  const isUnsaved = () => JSON.stringify(form) !== start
  tellUnsaved(form, isUnsaved)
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
