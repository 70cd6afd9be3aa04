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
  kind: 'diary',
  record: diary,
  fields: ['content', 'time', 'address'],
  isBlank: ({ content }) => !content,
  read: (id) => $api.detailDiary({}, id),
  send: $api.updateDiary,
  unsent: '保存失败，草稿已保留',
  neverEmpty: 'content',
  savesAtEnd: true,
}
