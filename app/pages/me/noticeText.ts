/** The text of a notice without tags and blanks, for its card in the list. */
export const getRich = (html: string | null | undefined) =>
  (html ?? '')
    .replace(/<\/?(img|table)[^>]*>/gi, '')
    .replace(/<.+?>/g, '')
    .replace(/[ |]+(?=\r?\n)/g, '')
    .replaceAll(' ', '')

/** The path of the first picture, or "" if there is none. */
export function getFirstImageUrl(html: string | null | undefined): string {
  const tag = /<img .*?src=["'][^>]*>/i.exec(html ?? '')?.[0] ?? ''
  return /src=["'](.*?)["']/i.exec(tag)?.[1] ?? ''
}
