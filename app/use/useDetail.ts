import { computed } from 'vue'
import type { User } from '@/shell/storage'
import type { Envelope } from '@/utils/requset'
import { useScreen } from './useScreen'
import { type PageState, useUserPage } from './useUserPage'

/**
 * A screen that shows one record. What the opener passed (the whole record, as `item` or field by field) is shown at once, and is
 * replaced by the server's copy each time the screen is shown. After a reload or the forward key only the id is left, and the
 * screen waits for the server. A record that was deleted elsewhere is no longer shown.
 */
export function useDetail<T>(load: (id: number, user: User) => Promise<Envelope<T>>) {
  const { query, handed } = useScreen()
  const id = Number(query.id) || 0
  const page = useUserPage((user) => load(id, user), 0)
  // Only a whole record has a `createTime`. An id alone is nothing to show.
  const glance = handed && 'createTime' in handed ? (handed as T) : undefined
  const data = computed(() => (page.isGone.value ? undefined : (page.data.value ?? glance)))
  const state = computed<PageState>(() => (glance && !page.isGone.value ? 'ready' : page.state.value))
  return { ...page, id, data, state }
}
