import { addUp } from './money'

/*
 * The keys of the amount keyboard: numbers are typed, added and subtracted. Each key takes the entry and
 * gives the next one; a key that doesn't fit leaves it as it is.
 */

export interface Entry {
  /** The number being typed, as text. */
  number: string
  /** The numbers and operators before it, with blanks between them: "12 + 3.5 -". */
  expression: string
  /** An operator waits for its result: the confirm key calculates. */
  pending: boolean
}
export type Operator = '+' | '-'

export const emptyEntry: Entry = { number: '', expression: '', pending: false }

/** A result that is no number gives way to the next key. */
const cleared = (entry: Entry): Entry => (/Infinity|NaN/.test(entry.number) ? { ...entry, number: '' } : entry)
const isUnfinished = (number: string) => !number || /[.-]$/.test(number)

/** A digit; at most two behind the point. */
export function numTapA(before: Entry, digit: string): Entry {
  const entry = cleared(before)
  if (/\.\d\d/.test(entry.number)) return entry
  return { ...entry, number: entry.number === '0' ? digit : entry.number + digit }
}

/** The point. */
export function numTapC(before: Entry): Entry {
  const entry = cleared(before)
  if (entry.number.includes('.')) return entry
  return { ...entry, number: `${entry.number || '0'}.` }
}

/** Takes back the last character, or the last operator: the number before it is typed on. */
export function deleteNum(entry: Entry): Entry {
  if (cleared(entry) !== entry) return cleared(entry)
  if (entry.number) return { ...entry, number: entry.number.slice(0, -1) }
  const words = entry.expression.split(' ').slice(0, -1)
  const number = words.pop() ?? ''
  return { number, expression: words.join(' '), pending: words.length > 0 }
}

/** "+" or "-". A "-" without a number begins a negative one. */
export function operationalTapB(before: Entry, operator: Operator): Entry {
  if (cleared(before) !== before) return cleared(before)
  const entry = { ...before, pending: true }
  if (!entry.number) return operator === '-' ? { ...entry, number: '-' } : entry
  if (isUnfinished(entry.number)) return entry
  return { ...entry, number: '', expression: `${entry.expression} ${entry.number} ${operator}`.trim() }
}

/** "=": puts the result in the number's place. */
export function operationalTapC(before: Entry): Entry {
  const entry = cleared(before)
  if (isUnfinished(entry.number)) return entry
  return { ...emptyEntry, number: String(operationHandle(`${entry.expression} ${entry.number}`)) }
}

/** Adds and subtracts from left to right. */
export function operationHandle(text: string): number {
  const words = text.split(' ').filter(Boolean)
  const amounts = words.flatMap((word, i) => (i % 2 ? [] : words[i - 1] === '-' ? -Number(word) : Number(word)))
  // What is too large for a number has no cents either.
  return amounts.find((amount) => !Number.isFinite(amount)) ?? addUp(amounts)
}
