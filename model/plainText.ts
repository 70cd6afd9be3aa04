/*
 * Rich text as plain text. The forms differ on purpose: what is copied keeps its lines, what is searched
 * has no blanks, what is previewed is short.
 */

const LINE_END = /<\/(p|div|li)>/gi
const entities: Record<string, string> = { nbsp: ' ', lt: '<', gt: '>', quot: '"', amp: '&' }
/** The characters that an editor writes as references; "&amp;lt;" stays "&lt;". */
const decode = (text: string) => text.replace(/&(nbsp|lt|gt|quot|amp);/g, (_, name: string) => entities[name]!)

/** For the clipboard: a line for each paragraph, never more than one empty line. */
export const htmlToText = (html: string) =>
  decode(
    html
      .replace(/<br\s*\/?>/gi, '\n')
      .replace(LINE_END, '\n')
      .replace(/<[^>]*>/g, ''),
  )
    .replace(/\n{3,}/g, '\n\n')
    .trim()

/** For lists and searches: without tags and without any blank. */
export const searchText = (html: string | null | undefined) =>
  !html || html === 'null' ? '' : decode(html.replace(/<[^>]*>/g, '')).replace(/[\s\u00a0]+/g, '')

/** A few words of a text: its first 50 characters. */
export function preview(html: string | null | undefined): string {
  if (!html) return '暂无内容'
  const text = decode(html.replace(LINE_END, ' ').replace(/<[^>]*>/g, ''))
    .replace(/[\s\u00a0]+/g, ' ')
    .trim()
  return text.length > 50 ? `${text.slice(0, 50)}...` : text
}
