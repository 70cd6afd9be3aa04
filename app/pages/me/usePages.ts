import { type Ref, ref, shallowRef } from 'vue'
import { type Envelope, isDone } from '@/utils/requset'
import { latestOnly } from '@/use/latestOnly'

const SIZE = 10

/** A list that comes page by page. A page that fails is asked for again at the next reach of the end. */
export function usePages<T>(load: (page: { pageNum: number; pageSize: number }) => Promise<Envelope<T[]>>) {
  const rows = shallowRef([]) as Ref<T[]>
  const loading = ref(false)
  const ended = ref(false)
  const latest = latestOnly()
  let page = 0

  async function ask(pageNum: number) {
    loading.value = true
    const reply = await latest(load({ pageNum, pageSize: SIZE }))
    if (!reply) return undefined
    loading.value = false
    if (!isDone(reply)) return reply
    page = pageNum
    rows.value = pageNum === 1 ? reply.data : [...rows.value, ...reply.data]
    ended.value = reply.data.length < SIZE
    return reply
  }
  return {
    rows,
    loading,
    ended,
    /** Starts anew. Answers the reply, unless a newer question has overtaken it. */
    first: () => ask(1),
    more: async () => {
      if (!loading.value && !ended.value) await ask(page + 1)
    },
  }
}
