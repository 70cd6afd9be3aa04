import { watch } from 'vue'
import { useScreen } from './useScreen'

/** What the user sees but hasn't typed as data, such as a tab or a search. It is restored after a reload, but not on a later visit. */
export function useViewState<V extends object>(view: V): V {
  const note = useScreen().note<V>('view')
  Object.assign(view, note.read())
  watch(view, () => note.write(view))
  return view
}
