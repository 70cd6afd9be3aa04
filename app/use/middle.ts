/** What a text has between the ends that it shares with another one. */
export interface Middle {
  /** How long the ends are. */
  start: number
  end: number
  text: string
}

export function middleOf(text: string, beside: string): Middle {
  const shorter = Math.min(text.length, beside.length)
  let start = 0
  while (start < shorter && text.charCodeAt(start) === beside.charCodeAt(start)) start++
  let end = 0
  while (end < shorter - start && text.charCodeAt(text.length - 1 - end) === beside.charCodeAt(beside.length - 1 - end)) end++
  return { start, end, text: text.slice(start, text.length - end) }
}

export const withMiddle = (beside: string, { start, end, text }: Middle) =>
  beside.slice(0, start) + text + beside.slice(beside.length - end)
export const isMiddle = (value: unknown): value is Middle => typeof value === 'object' && !!value
