import { diary } from '@model/books/diary'
import type { TextBook } from '@/use/outbox'
import { $api } from '@/utils/api'

interface DiaryText {
  readonly content: string
  readonly time: string
  readonly address: string
}

/** A diary is saved once, when its page closes. */
export const diaryBook: TextBook<DiaryText> = {
  record: diary,
  read: (id) => $api.detailDiary({}, id),
  send: $api.updateDiary,
  unsent: '保存失败，草稿已保留',
  neverEmpty: 'content',
}
