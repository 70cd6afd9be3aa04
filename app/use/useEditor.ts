import { onMounted, ref } from 'vue'
import { signedInUser } from '@/shell/storage'
import { type Envelope, isDone } from '@/utils/requset'
import type { PageState } from './useUserPage'
import { useScreen } from './useScreen'

/**
 * Fills an editor's form from the screen's parameters. A screen that was opened by its bare address, or
 * reloaded without them, reads the record from the server first: an editor saves only what it has loaded.
 */
export function useEditor<F extends Record<string, string>>(
  form: F,
  /** Answers the record, or a list that holds it. */
  load: (userId: number) => Promise<Envelope<{ id: number } | { id: number }[]>>,
) {
  const { query } = useScreen()
  const id = Number(query.id) || 0
  const userId = signedInUser()?.id ?? 0
  const isGiven = !id || Object.keys(form).every((field) => field in query)
  const state = ref<PageState>(isGiven ? 'ready' : 'loading')
  const message = ref('')

  function fill(record: object) {
    const values = record as Record<string, unknown>
    for (const field of Object.keys(form) as (keyof F & string)[]) {
      const value = values[field]
      if (value !== undefined) form[field] = (value === null || value === 'null' ? '' : String(value)) as F[typeof field]
    }
  }

  async function retry() {
    state.value = 'loading'
    const reply = await load(userId)
    const record = isDone(reply) ? [reply.data].flat().find((row) => row.id === id) : undefined
    if (record) fill(record)
    state.value = record ? 'ready' : 'failed'
    message.value = isDone(reply) ? '记录不存在' : reply.msg
  }

  fill(query)
  onMounted(() => !isGiven && retry())
  return { id, userId, state, message, retry }
}
