import type { MemoDigest } from '@model/books/memo'
import { searchText } from '@model/plainText'
import { digestList } from '@/use/digestList'
import { $api } from '@/utils/api'
import type { Envelope } from '@/utils/requset'

export interface Memo extends Required<MemoDigest> {
  /** What the search looks at. */
  searched: [title: string, text: string]
}

/** The user's memos, last changed first. */
export const useMemos = digestList(
  'memo',
  (query) => $api.listMemo(query) as unknown as Promise<Envelope<MemoDigest[]>>,
  (row): Memo => ({ ...row, searched: [row.title.toLowerCase(), searchText(row.plain)] }),
)
