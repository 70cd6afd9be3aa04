import type { MemoDigest } from '@model/books/memo'
import { searchText } from '@model/plainText'
import { digestList } from '@/use/digestList'
import { $api } from '@/utils/api'
import type { Envelope } from '@/utils/requset'

export interface Memo extends Required<MemoDigest> {
  /** The texts that the search uses. */
  searched: [title: string, text: string]
}

/** The user's memos. The one that was changed last comes first. */
export const useMemos = digestList(
  'memo',
  (query) => $api.listMemo(query) as unknown as Promise<Envelope<MemoDigest[]>>,
  (row): Memo => ({ ...row, searched: [row.title.toLowerCase(), searchText(row.plain)] }),
  (id, typeId) => ({ id, typeId }),
)
