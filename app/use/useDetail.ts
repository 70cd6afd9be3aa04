import { computed } from 'vue'
import type { User } from '@/shell/storage'
import type { Envelope } from '@/utils/requset'
import { useScreen } from './useScreen'
import { type PageState, useUserPage } from './useUserPage'

/**
 * A screen about one record. What the opener handed over (the whole record, as `item` or field by field) stands there
 * at once, and the server's copy replaces it each time the screen is shown. After a reload or the forward key only
 * the id is left, and the screen waits for the server. One that was deleted elsewhere isn't shown any longer.
 */
export function useDetail<T>(load: (id: number, user: User) => Promise<Envelope<T>>) {
  const { query, handed } = useScreen()
  const id = Number(query.id) || 0
  const page = useUserPage((user) => load(id, user), 0)
  // Only a whole record has its time of creation; a bare id is nothing to show.
  const glance = handed && 'createTime' in handed ? (handed as T) : undefined
  const data = computed(() => (page.isGone.value ? undefined : (page.data.value ?? glance)))
  const state = computed<PageState>(() => (glance && !page.isGone.value ? 'ready' : page.state.value))
  return { ...page, id, data, state }
}
