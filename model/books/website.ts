import { type RecordOf, created, flag, recordKind, required, sealed, text } from '../fields'

/** A web address worth finding again. */
export const link = recordKind('link', {
  url: required(text(500, '网址链接'), '请输入网址'),
  info: text(50, '网站名称'),
  remark: sealed(text(200, '详细描述')),
  isTop: flag('置顶'),
  time: created(),
})
export type Link = RecordOf<typeof link>

/** The address that opens: without blanks, and with "http://" where no scheme was typed. */
export function openableUrl(typed: string): string {
  const address = typed.replace(/\s+/g, '')
  return /^https?:\/\//i.test(address) ? address : `http://${address}`
}
