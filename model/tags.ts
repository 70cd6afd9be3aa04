/*
 * Finds the tags of a rich text in one pass. Patterns such as /<[^>]*>/ start again at every "<" that is never closed, and
 * mistake text inside an attribute for a tag.
 */

const START = /<(\/?[a-z][a-z\d-]*|[!?])/gi

/** The position after the ">" that ends the tag. 0 if the tag has no end. */
function endOf(html: string, from: number): number {
  let isValue = false
  for (let i = from; i < html.length; i++) {
    const char = html[i]!
    if (char === '>') return i + 1
    if (isValue && (char === '"' || char === "'")) i = html.indexOf(char, i + 1)
    if (i < 0) break
    if (char > ' ') isValue = char === '='
  }
  return 0
}

/** Replaces each tag with what `replace` returns. If that is undefined, the tag stays. `name` is in lower case: "p", "/p". */
export function replaceTags(html: string, replace: (name: string, tag: string) => string | undefined): string {
  const start = new RegExp(START)
  const parts: string[] = []
  let done = 0
  for (let found; (found = start.exec(html));) {
    const end = endOf(html, start.lastIndex)
    if (!end) break
    start.lastIndex = end
    const next = replace(found[1]!.toLowerCase(), html.slice(found.index, end))
    if (next === undefined) continue
    if (found.index > done) parts.push(html.slice(done, found.index))
    if (next) parts.push(next)
    done = end
  }
  return parts.join('') + html.slice(done)
}

/** The value of a tag's attribute as it is written. "" if the tag has none. */
export function attributeOf(tag: string, name: string): string {
  for (const [, key, double, single, bare] of tag.matchAll(/([^\s=>]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]*)))?/g))
    if (key!.toLowerCase() === name) return double ?? single ?? bare ?? ''
  return ''
}
