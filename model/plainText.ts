import { replaceTags } from './tags'

/*
 * Turns rich text into plain text. The forms differ on purpose: copied text keeps its lines, a list shows everything in one line,
 * and searched text has no blanks.
 */

const LINE_END = /^(br|\/(p|div|li))$/
const BLOCK_END = /^(br|hr|img|\/(p|div|li|td|th|h\d))$/
/** The characters that an editor writes as HTML entities. "&" must be the last one, so that "&amp;lt;" becomes "&lt;". */
const REFERENCES = [
  ['&nbsp;', ' '],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&amp;', '&'],
] as const
const decode = (text: string) => REFERENCES.reduce((left, [reference, char]) => left.replaceAll(reference, char), text)

/** Text for the clipboard. Each paragraph is a line, and there is never more than one empty line in a row. */
export const htmlToText = (html: string) =>
  decode(replaceTags(html, (name) => (LINE_END.test(name) ? '\n' : '')))
    .replace(/\n{3,}/g, '\n\n')
    .trim()

/** Text for lists, all in one line. */
export const lineText = (html: string | null | undefined) =>
  !html || html === 'null'
    ? ''
    : decode(replaceTags(html, (name) => (BLOCK_END.test(name) ? ' ' : '')))
        .replace(/\s{2,}|[^\S ]/g, ' ')
        .trim()

/** Text for a search. Without blanks, a search finds words whatever is between them. */
export const searchText = (text: string) => text.replace(/\s+/g, '').toLowerCase()

/** The first 50 characters of a text. */
export function preview(html: string | null | undefined): string {
  const text = lineText(html)
  return !html ? '暂无内容' : text.length > 50 ? `${text.slice(0, 50)}...` : text
}

/** Whether the HTML has neither a letter nor a picture. */
export const isBlankHtml = (html: string) => !/<img\s/i.test(html) && !html.replace(/<[^>]*>|&nbsp;/g, '').trim()
