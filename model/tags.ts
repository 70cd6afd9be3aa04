/*
 * The tags of a rich text, found in one pass. Patterns such as /<[^>]*>/ begin anew at every "<" of a text
 * that never closes one, and take a tag inside an attribute for real.
 */

const START = /<(\/?[a-z][a-z\d-]*|[!?])/gi

/** The place behind the ">" that ends the tag; 0 when it has no end. */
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

/** Puts what `replace` answers in each tag's place; undefined leaves the tag there. `name` is in small letters: "p", "/p". */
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

/** The value of a tag's attribute, as it is written; "" when the tag has none. */
export function attributeOf(tag: string, name: string): string {
  for (const [, key, double, single, bare] of tag.matchAll(/([^\s=>]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]*)))?/g))
    if (key!.toLowerCase() === name) return double ?? single ?? bare ?? ''
  return ''
}
