import { type RecordOf, choice, flag, recordKind, required, sealed, text, wordless } from '../fields'

/** A login that the user has at another service. */
export const account = recordKind('account', {
  name: text(32, '账户名称'),
  account: required(text(32, '账号'), '请输入账号'),
  password: wordless(sealed(text(32, '密码'))),
  remark: text(100, '备注信息'),
  /** The path of one picture. */
  images: wordless(text(500, '账户图片')),
  type: choice('type', '分类'),
  isTop: flag('置顶'),
})
export type Login = RecordOf<typeof account>
