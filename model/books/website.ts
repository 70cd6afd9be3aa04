import { type RecordOf, created, flag, recordKind, required, sealed, text } from '../fields'

/** A web address that the user wants to find again. */
export const link = recordKind('link', {
  url: required(text(500, '网址链接'), '请输入网址'),
  info: text(50, '网站名称'),
  remark: sealed(text(200, '详细描述')),
  isTop: flag('置顶'),
  time: created(),
})
export type Link = RecordOf<typeof link>

/** The address to open, without blanks, and with "http://" if the user hasn't typed a scheme. */
export function openableUrl(typed: string): string {
  const address = typed.replace(/\s+/g, '')
  return /^https?:\/\//i.test(address) ? address : `http://${address}`
}
