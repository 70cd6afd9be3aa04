/**
 * The part of a text between the beginning and the end that it shares with another one. A draft stores the earlier versions of a
 * long text like this, because writing three whole copies would delay the next key.
 */
interface Middle {
  /** The lengths of the shared beginning and end. */
  start: number
  end: number
  text: string
}
type Values = Record<string, unknown>

/** How many letters are compared at once. One by one, a long text would delay the next key. */
const STRETCH = 100

function middleOf(text: string, beside: string): Middle {
  const shorter = Math.min(text.length, beside.length)
  let start = 0
  while (start + STRETCH <= shorter && beside.startsWith(text.slice(start, start + STRETCH), start)) start += STRETCH
  let end = 0
  const isNextShared = () => beside.endsWith(text.slice(text.length - end - STRETCH, text.length - end), beside.length - end)
  while (start + end + STRETCH <= shorter && isNextShared()) end += STRETCH
  return { start, end, text: text.slice(start, text.length - end) }
}

const isMiddle = (value: unknown): value is Middle => typeof value === 'object' && !!value

/** Shortens each long text to its middle part if `beside` has a text of the same name. */
export function withoutEnds<V extends object>(values: V, beside: object, isLong: (name: string) => boolean): V {
  const brief = { ...values } as Values
  for (const [name, text] of Object.entries(beside))
    if (isLong(name) && typeof brief[name] === 'string') brief[name] = middleOf(brief[name], text)
  return brief as V
}
export function withEnds<V extends object>(brief: V, beside: object, isLong: (name: string) => boolean): V {
  const values = { ...brief } as Values
  for (const [name, text] of Object.entries(beside)) {
    const middle = values[name]
    if (isLong(name) && isMiddle(middle)) values[name] = text.slice(0, middle.start) + middle.text + text.slice(text.length - middle.end)
  }
  return values as V
}
