import { type RecordOf, belongsTo, choice, longText, recordKind, revision, text } from '../fields'

/** A category of memos. */
export const memoType = recordKind('memoType', {
  name: text(10, '分类名称'),
  /** Its colour: ask `typeColour`. */
  remark: text(20, '颜色'),
})
export const NO_TYPE_COLOUR = '#A8C8B0'
export const typeColour = (type?: { remark?: string }) => type?.remark || NO_TYPE_COLOUR

export const memo = recordKind('memo', {
  revision: revision(),
  title: text(100, '标题'),
  typeId: choice('memoType', '分类'),
  /** What lists show and search. The server makes it from the content. */
  plain: longText(),
  // Last, so that lists needn't read past it.
  content: longText(),
})
type Memo = RecordOf<typeof memo>

/** A memo as it stood; the newest is the one in force. */
export const memoVersion = recordKind('memoVersion', {
  memoId: belongsTo('memo'),
  title: text(100, '标题'),
  /** Names the editor in which it was written. */
  requestId: text(60, '编号'),
  content: longText(),
})

/** A memo as lists hold it. One that hasn't changed since the list last asked comes without its texts. */
export type MemoDigest = Pick<Memo, 'id' | 'typeId'> & Partial<Pick<Memo, 'title' | 'plain' | 'createTime' | 'updateTime' | 'revision'>>

declare module '../kinds' {
  interface Requests {
    listMemo: { userId?: Id; digest?: 1; since?: Id; limit?: number }
    hisListMemo: { id: Id }
  }
  interface Answers {
    hisListMemo: RecordOf<typeof memoVersion>[]
  }
}
