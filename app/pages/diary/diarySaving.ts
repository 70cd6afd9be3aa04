import { diary } from '@model/books/diary'
import type { SelfSavingText } from '@/use/outbox'
import { $api } from '@/utils/api'

interface DiaryText {
  readonly content: string
  readonly time: string
  readonly address: string
}

/** A diary is saved once, when its page closes. */
export const diarySaving: SelfSavingText<DiaryText> = {
  kind: diary,
  read: (id) => $api.detailDiary({}, id),
  send: $api.updateDiary,
  unsent: '保存失败，草稿已保留',
  neverEmpty: 'content',
}
