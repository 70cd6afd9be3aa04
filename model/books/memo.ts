import { type RecordOf, belongsTo, choice, longText, mayBeGone, recordKind, revision, text } from '../fields'

export const memoType = recordKind('memoType', {
  name: text(10, '分类名称'),
  /** Its colour. Use `typeColour` to read it. */
  remark: text(20, '颜色'),
})
export const NO_TYPE_COLOUR = '#A8C8B0'
export const typeColour = (type?: { remark?: string }) => type?.remark || NO_TYPE_COLOUR

export const memo = recordKind('memo', {
  revision: revision(),
  title: text(100, '标题'),
  typeId: mayBeGone(choice('memoType', '分类')),
  /** The text that lists show and search. The server makes it from the content. */
  plain: longText(),
  // This is the last column, so that lists needn't read past it.
  content: longText(),
})
type Memo = RecordOf<typeof memo>

/** An earlier text of a memo. The newest version is the current text. */
export const memoVersion = recordKind('memoVersion', {
  memoId: belongsTo('memo'),
  title: text(100, '标题'),
  /** Identifies the editor in which it was written. */
  requestId: text(60, '编号'),
  content: longText(),
})

/** A memo as lists return it. If it hasn't changed since the last request, its texts are left out. */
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
