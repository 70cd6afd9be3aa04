import { type RecordOf, choice, code, longText, recordKind, text } from './fields'

/** A message from the operators to all users. */
export const serviceNotice = recordKind('serviceNotice', {
  title: text(100, '标题'),
  /** HTML. The pictures are at the server's own address. */
  info: longText('内容'),
})
export type Notice = RecordOf<typeof serviceNotice> & { readUser: number | null }

/** Says that an account has opened a notice. */
export const noticeRead = recordKind('noticeRead', { noticeId: choice('serviceNotice') })

/** A suggestion or a problem that a user reports. The operators write `status` and `reply`. */
export const userSuggest = recordKind('userSuggest', {
  issue: text(500, '问题描述'),
  contact: text(200, '联系方式'),
  images: text(2000, '图片'),
  status: code([0, 1, 3, 9], '状态'),
  reply: text(2000, '回复'),
})
export type Suggestion = RecordOf<typeof userSuggest> & { userName: string; userAvatar: string }
