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

/** Whether a search finds the login. Passwords are never searched. */
export function isFound({ name, account, remark }: Pick<Login, 'name' | 'account' | 'remark'>, search: string) {
  const key = search.trim().toLowerCase()
  return [name, account, remark].some((text) => text.toLowerCase().includes(key))
}
