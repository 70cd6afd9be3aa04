import { replaceTags } from './tags'

/*
 * Rich text as plain text. The forms differ on purpose: what is copied keeps its lines, what a list shows
 * stands in one, and what is searched has no blanks.
 */

const LINE_END = /^(br|\/(p|div|li))$/
const BLOCK_END = /^(br|hr|img|\/(p|div|li|td|th|h\d))$/
/** The characters that an editor writes as references, "&" at the end: "&amp;lt;" stays "&lt;". */
const REFERENCES = [
  ['&nbsp;', ' '],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&amp;', '&'],
] as const
const decode = (text: string) => REFERENCES.reduce((left, [reference, char]) => left.replaceAll(reference, char), text)

/** For the clipboard: a line for each paragraph, never more than one empty line. */
export const htmlToText = (html: string) =>
  decode(replaceTags(html, (name) => (LINE_END.test(name) ? '\n' : '')))
    .replace(/\n{3,}/g, '\n\n')
    .trim()

/** For lists: all of it in one line. */
export const lineText = (html: string | null | undefined) =>
  !html || html === 'null'
    ? ''
    : decode(replaceTags(html, (name) => (BLOCK_END.test(name) ? ' ' : '')))
        .replace(/\s{2,}|[^\S ]/g, ' ')
        .trim()

/** What a search in texts looks at: no blank keeps two words apart. */
export const searchText = (text: string) => text.replace(/\s+/g, '').toLowerCase()

/** A few words of a text: its first 50 characters. */
export function preview(html: string | null | undefined): string {
  const text = lineText(html)
  return !html ? '暂无内容' : text.length > 50 ? `${text.slice(0, 50)}...` : text
}

/** Whether HTML holds neither a letter nor a picture. */
export const isBlankHtml = (html: string) => !/<img\s/i.test(html) && !html.replace(/<[^>]*>|&nbsp;/g, '').trim()
