import { type RecordOf, belongsTo, colour, flag, recordKind, required, text } from '../fields'

export const WISH_COLOUR = '#FEC16D'

/** Something that the user wants, and reaches through its tasks. */
export const wish = recordKind('wish', {
  name: required(text(20, '愿望名称'), '请输入愿望名称'),
  color: colour('颜色', WISH_COLOUR),
})

export const wishSub = recordKind('wishSub', {
  pid: required(belongsTo('wish', '愿望')),
  name: required(text(20, '任务名称'), '请输入任务名称'),
  /** Its description. When it is done, the user's note replaces it. */
  remark: text(200, '备注说明'),
  /** 1 means that it is done. */
  status: flag('状态'),
})

/** With the number of its finished tasks, and of all tasks. */
export type Wish = RecordOf<typeof wish> & { finish: number; all: number }
export type WishSub = RecordOf<typeof wishSub>

export const isFulfilled = ({ finish, all }: Wish) => all > 0 && finish === all

declare module '../kinds' {
  interface Views {
    wish: Wish
  }
  interface Requests {
    listWishSub: { pid: Id }
  }
}
