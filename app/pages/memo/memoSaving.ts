import { memo } from '@model/books/memo'
import { isBlankHtml } from '@model/plainText'
import type { SelfSavingText } from '@/use/selfSaving'
import { $api } from '@/utils/api'

interface MemoText {
  readonly title: string
  readonly content: string
  readonly typeId: number
}

/** Memos are saved while the user types. */
export const memoSaving: SelfSavingText<MemoText> = {
  kind: memo,
  isBlank: ({ title, content }) => !title.trim() && isBlankHtml(content),
  read: (id) => $api.detailMemo({}, id),
  send: $api.updateMemo,
  unsent: '云端保存失败，草稿已保留',
  savesWhileTyped: true,
}
