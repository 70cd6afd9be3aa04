import { onBeforeUnmount } from 'vue'
import { events } from '@/shell/events'
import { signedInUser } from '@/shell/storage'
import { type Envelope, isDone } from '@/utils/requset'
import { useUserPage } from './useUserPage'

/** What a list asks for: the rows changed since then whole, of the others only what ties them to the list. */
export interface DigestQuery {
  userId: number
  digest: 1
  since: string
  limit?: number
}

/** Drawn while the rest is still on its way. */
const FIRST = 40

/**
 * A list of records with long texts. The texts of many years are fetched once while the app runs, later only
 * what has changed; every screen that shows them starts with what is known.
 */
export function digestList<D extends { id: number; updateTime?: string }, R extends { id: number; updateTime: string }>(
  kind: 'diary' | 'memo',
  ask: (query: DigestQuery) => Promise<Envelope<D[]>>,
  /** Makes a row that came whole into what the screens use. */
  read: (row: Required<D>) => R,
) {
  let known = { userId: 0, rows: new Map<number, R>(), since: '' }

  return function useList() {
    const page = useUserPage<R[]>(async (user) => {
      const userId = Number(user.id)
      if (known.userId !== userId) known = { userId, rows: new Map(), since: '' }
      const limit = known.rows.size ? undefined : FIRST
      const reply = await ask({ userId, digest: 1, since: known.since, limit })
      if (!isDone(reply)) return { ...reply, data: [] }
      const rows = reply.data.flatMap((row): R[] => {
        if (row.updateTime) return [read(row as Required<D>)]
        const before = known.rows.get(row.id)
        return before ? [{ ...before, ...row }] : []
      })
      known.rows = new Map(rows.map((row) => [row.id, row]))
      const isWhole = !limit || rows.length < limit
      if (isWhole) known.since = rows.reduce((newest, { updateTime }) => (updateTime > newest ? updateTime : newest), '')
      else setTimeout(page.reload)
      return { ...reply, data: rows }
    })
    // A text may arrive on the server after its editor has closed.
    onBeforeUnmount(events.on('recordSaved', (saved) => saved.kind === kind && void page.reload()))
    if (known.rows.size && known.userId === signedInUser()?.id) {
      page.data.value = [...known.rows.values()]
      page.state.value = 'ready'
    }
    return page
  }
}
