import { computed } from 'vue'
import type { Page } from '@/use/useUserPage'

/** The editor of a record is ready once both the record and what it belongs to are loaded. */
export function withParent(editor: Page, parent: Page): Page {
  const waiting = computed(() => (parent.state.value === 'ready' ? editor : parent))
  return {
    state: computed(() => waiting.value.state.value),
    message: computed(() => waiting.value.message.value),
    retry: () => [editor, parent].forEach((page) => page.state.value === 'failed' && page.retry()),
  }
}
