import type { MemoDigest } from '@model/memo'
import { searchText } from '@model/plainText'
import { onBeforeUnmount } from 'vue'
import { events } from '@/shell/events'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { type Envelope, isDone } from '@/utils/requset'

export interface Memo extends Required<MemoDigest> {
  /** What the search looks at. */
  searched: [title: string, text: string]
}

/** Drawn while the rest is still on its way. */
const FIRST = 40

/** What this phone has read so far: the memos of many years are fetched once, later only their changes. */
let known = { userId: 0, memos: new Map<number, Memo>(), since: '' }

function merge(rows: MemoDigest[]): Memo[] {
  return rows.flatMap((row) => {
    const before = known.memos.get(row.id)
    if (row.title === undefined) return before ? { ...before, typeId: row.typeId } : []
    return { ...(row as Required<MemoDigest>), searched: [row.title.toLowerCase(), searchText(row.plain!)] }
  })
}

/** The user's memos, last changed first. */
export function useMemos() {
  const page = useUserPage<Memo[]>(async ({ id }) => {
    const userId = Number(id)
    if (known.userId !== userId) known = { userId, memos: new Map(), since: '' }
    const limit = known.memos.size ? undefined : FIRST
    const reply = (await $api.listMemo({ userId, digest: 1, since: known.since, limit })) as unknown as Envelope<MemoDigest[]>
    if (!isDone(reply)) return { ...reply, data: [] }
    const memos = merge(reply.data)
    known.memos = new Map(memos.map((memo) => [memo.id, memo]))
    const isWhole = !limit || memos.length < limit
    if (isWhole) known.since = memos[0]?.updateTime ?? ''
    else setTimeout(page.reload)
    return { ...reply, data: memos }
  })

  // A memo may arrive on the server after its editor has closed.
  onBeforeUnmount(events.on('recordSaved', ({ kind }) => kind === 'memo' && void page.reload()))
  return page
}
