import { computed, onBeforeUnmount } from 'vue'
import { events } from '@/shell/events'
import { signedInUser } from '@/shell/storage'
import { type Envelope, isDone } from '@/utils/requset'
import { useUserPage } from './useUserPage'

/** What a list requests. Rows that have changed `since` then are complete, and the others only have what the list needs. */
interface DigestQuery {
  userId: number
  digest: 1
  since: number
  limit?: number
}

/** The texts of these rows are shown while the others are still loading. */
const FIRST = 40
const REST_MS = 300
/** Until its text arrives, a row has the revision -1. */
const NO_TEXT = { revision: -1, createTime: '', updateTime: '', title: '', plain: '', picture: '', body: '' }

/**
 * A list of records with long texts. The texts are loaded once while the app runs, and later only those that have changed. Every
 * screen that shows them starts with what is already known.
 */
export function digestList<D extends { id: number; revision?: number }, R extends { id: number; revision: number }>(
  kind: 'diary' | 'memo',
  ask: (query: DigestQuery) => Promise<Envelope<D[]>>,
  /** Turns a whole row into what the screens use. */
  read: (row: Required<D>) => R,
  /** What a row has before its text arrives. The server's `digests` explains the `group`. */
  tied: (id: number, group: number) => Partial<D>,
) {
  let known = { userId: 0, list: [] as R[], since: 0 }

  /** With `whole`, nothing is shown before the newest list is complete. */
  return function useList({ whole = false } = {}) {
    const page = useUserPage<R[]>(async (user) => {
      const userId = Number(user.id)
      if (known.userId !== userId) known = { userId, list: [], since: 0 }
      const own = known
      const limit = whole || own.since || own.list.length ? undefined : FIRST
      const reply = await ask({ userId, digest: 1, since: own.since, limit })
      if (!isDone(reply)) return { ...reply, data: [] }
      const byId = new Map(own.list.map((row) => [row.id, row]))
      const rows = reply.data.flatMap((row): R[] => {
        if (row.revision !== undefined) return [read(row as Required<D>)]
        const before = byId.get(row.id)
        if (!before) return []
        const isSame = Object.entries(row).every(([field, value]) => before[field as keyof R] === value)
        return [isSame ? before : { ...before, ...row }]
      })
      const steps = (reply.data.find(Array.isArray) ?? []) as number[]
      for (let i = 0, id = 0, group = 0; i < steps.length; i += 2)
        rows.push(read({ ...NO_TEXT, ...tied((id += steps[i]!), (group += steps[i + 1]!)) } as unknown as Required<D>))
      const isWhole = !limit || rows.length < limit
      // Another screen may have loaded the rest in the meantime.
      if (!isWhole && own.since) return { ...reply, data: own.list }
      // If the list is the same, the screens need not be drawn again.
      if (rows.length !== own.list.length || rows.some((row, i) => row !== own.list[i])) own.list = rows
      if (isWhole) own.since = rows.reduce((newest, { revision }) => Math.max(newest, revision), 1)
      else setTimeout(page.reload, REST_MS)
      return { ...reply, data: own.list }
    })
    // A text may reach the server after its editor has closed.
    onBeforeUnmount(events.on('recordSaved', (saved) => saved.kind === kind && void page.reload()))
    if (!whole && known.list.length && known.userId === signedInUser()?.id) {
      page.data.value = known.list
      page.state.value = 'ready'
    }
    return { ...page, lacksTexts: computed(() => page.data.value?.at(-1)?.revision === -1) }
  }
}
