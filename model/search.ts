/*
 * A search finds what contains all its words, wherever they are and in upper or lower case. The blanks don't count, because
 * keyboards add one after a word on their own.
 */

export const wordsOf = (search: string) => [...new Set(search.split(/\s+/).filter(Boolean))]

/** `rows.filter(({ name, remark }) => isFound(name, remark))`, where `isFound` is `searchFor(search)`. */
export function searchFor(search: string) {
  const words = wordsOf(search.toLowerCase())
  return (...texts: (string | null | undefined)[]) => {
    const searched = texts.map((text) => text?.toLowerCase() ?? '')
    return words.every((word) => searched.some((text) => text.includes(word)))
  }
}

/** Matches each word of the search, and nothing if there is none. */
const patternOf = (search: string) => {
  // A word that begins another one must not hide it.
  const words = wordsOf(search).sort((a, b) => b.length - a.length)
  return new RegExp(`(${words.map((word) => word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')).join('|') || '(?!)'})`, 'gi')
}
/** The text in pieces. Every second one is a word of the search. */
export const splitAtWords = (text: string, search: string) => text.split(patternOf(search))
/** Where the first word of the search begins, or -1. */
export const firstWordIn = (text: string, search: string) => text.search(patternOf(search))
