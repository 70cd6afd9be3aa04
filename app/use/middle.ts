/**
 * What a text has between the ends that it shares with another one. A draft holds a long text's earlier states so: three whole
 * ones, and the browser's database holds up the next key.
 */
export interface Middle {
  /** How long the ends are. */
  start: number
  end: number
  text: string
}

/** The ends are compared by so many letters at once: one by one, a long text would hold up the next key. */
const STRETCH = 100

export function middleOf(text: string, beside: string): Middle {
  const shorter = Math.min(text.length, beside.length)
  let start = 0
  while (start + STRETCH <= shorter && beside.startsWith(text.slice(start, start + STRETCH), start)) start += STRETCH
  let end = 0
  const isNextShared = () => beside.endsWith(text.slice(text.length - end - STRETCH, text.length - end), beside.length - end)
  while (start + end + STRETCH <= shorter && isNextShared()) end += STRETCH
  return { start, end, text: text.slice(start, text.length - end) }
}

export const withMiddle = (beside: string, { start, end, text }: Middle) =>
  beside.slice(0, start) + text + beside.slice(beside.length - end)
export const isMiddle = (value: unknown): value is Middle => typeof value === 'object' && !!value
