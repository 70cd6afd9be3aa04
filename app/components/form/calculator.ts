import { addUp } from '@model/money'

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
type Operator = '+' | '-'

export const emptyEntry: Entry = { number: '', expression: '', pending: false }

export interface KeyRules {
  /** At most so many digits behind the point. Up to two are summed in cents. */
  decimals: number
  /** A digit after a lone "0" takes its place; otherwise it is ignored. */
  replacesZero: boolean
  /** A point on an empty line gives "0."; otherwise it is ignored. */
  beginsWithPoint: boolean
  /** "=" right after an operator calculates what stands before it; otherwise it waits for a number. */
  dropsOperator: boolean
}
const MONEY_KEYS: KeyRules = { decimals: 2, replacesZero: true, beginsWithPoint: true, dropsOperator: false }
export const WATER_KEYS: KeyRules = { decimals: Infinity, replacesZero: false, beginsWithPoint: false, dropsOperator: true }

/** A result that is no number gives way to the next key. */
const cleared = (entry: Entry): Entry => (/Infinity|NaN/.test(entry.number) ? { ...entry, number: '' } : entry)
const isUnfinished = (number: string) => !number || /[.-]$/.test(number)

/** A digit. */
export function numTapA(before: Entry, digit: string, { decimals, replacesZero } = MONEY_KEYS): Entry {
  const entry = cleared(before)
  if (entry.number.split('.')[1]?.length === decimals || (entry.number === '0' && !replacesZero)) return entry
  return { ...entry, number: entry.number === '0' ? digit : entry.number + digit }
}

/** The point. */
export function numTapC(before: Entry, { beginsWithPoint } = MONEY_KEYS): Entry {
  const entry = cleared(before)
  if (entry.number.includes('.') || (!entry.number && !beginsWithPoint)) return entry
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
export function operationalTapC(before: Entry, { decimals, dropsOperator } = MONEY_KEYS): Entry {
  const entry = cleared(before)
  if (dropsOperator && !entry.number && entry.expression)
    return { ...entry, expression: '', number: String(operationHandle(entry.expression, decimals)) }
  if (isUnfinished(entry.number)) return entry
  return { ...emptyEntry, number: String(operationHandle(`${entry.expression} ${entry.number}`, decimals)) }
}

/** Adds and subtracts from left to right. */
function operationHandle(expression: string, decimals: number): number {
  const amounts: number[] = []
  let sign = 1
  for (const word of expression.split(' ')) {
    if (word === '+' || word === '-') sign = word === '-' ? -1 : 1
    else if (word) amounts.push(sign * Number(word))
  }
  // Twelve digits hide the binary tail of sums such as 0.1 + 0.2.
  if (decimals > 2) return Number(amounts.reduce((sum, amount) => sum + amount).toPrecision(12))
  // What is too large for a number has no cents either.
  return amounts.find((amount) => !Number.isFinite(amount)) ?? addUp(amounts)
}
