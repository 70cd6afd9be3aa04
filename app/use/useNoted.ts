import { watch } from 'vue'
import { useScreen } from './useScreen'

/** What is in view and wasn't typed to be kept, such as a tab or a search: a reload finds it again, and a later visit isn't asked about it. */
export function useNoted<V extends object>(view: V): V {
  const note = useScreen().note<V>('view')
  Object.assign(view, note.read())
  watch(view, () => note.write(view))
  return view
}
