import { addUp } from '@model/money'

/*
 * The keys of the amount keypad, which type, add and subtract numbers. Each function gets the entry and returns the next one. If
 * a key isn't possible, the entry stays as it is.
 */

/** What stands before the number that is being typed. */
export interface Sum {
  /** The numbers and operators before it, separated by blanks: "12 + 3.5 -". */
  expression: string
  /** Whether there is an operator whose result is missing. The confirm key then calculates it. */
  pending: boolean
}
export interface Entry extends Sum {
  /** The number that is being typed, as text. */
  number: string
}
type Operator = '+' | '-'

export const emptyEntry: Entry = { number: '', expression: '', pending: false }

export interface KeyRules {
  /** The highest number of decimals. Up to two are added up in cents. */
  decimals: number
  /** Whether a digit replaces a single "0". Otherwise the digit is ignored. */
  replacesZero: boolean
  /** Whether a point without a number becomes "0.". Otherwise it is ignored. */
  beginsWithPoint: boolean
  /** Whether "=" right after an operator calculates what is before it. Otherwise it does nothing until there is a number. */
  dropsOperator: boolean
}
const MONEY_KEYS: KeyRules = { decimals: 2, replacesZero: true, beginsWithPoint: true, dropsOperator: false }
/** A digit is never dropped, so a value with too many of them can be refused. */
export const WEIGHT_KEYS: KeyRules = { ...MONEY_KEYS, decimals: Infinity }
export const WATER_KEYS: KeyRules = { decimals: Infinity, replacesZero: false, beginsWithPoint: false, dropsOperator: true }

/** A result that isn't a number is deleted by the next key. */
const cleared = (entry: Entry): Entry => (/Infinity|NaN/.test(entry.number) ? { ...entry, number: '' } : entry)
const isUnfinished = (number: string) => !number || /[.-]$/.test(number)

/** Types a digit. */
export function numTapA(before: Entry, digit: string, { decimals, replacesZero } = MONEY_KEYS): Entry {
  const entry = cleared(before)
  if (entry.number.split('.')[1]?.length === decimals || (entry.number === '0' && !replacesZero)) return entry
  return { ...entry, number: entry.number === '0' ? digit : entry.number + digit }
}

/** Types the decimal point. */
export function numTapC(before: Entry, { beginsWithPoint } = MONEY_KEYS): Entry {
  const entry = cleared(before)
  if (entry.number.includes('.') || (!entry.number && !beginsWithPoint)) return entry
  return { ...entry, number: `${entry.number || '0'}.` }
}

/** Deletes the last character or the last operator. After that the user continues with the number before it. */
export function deleteNum(entry: Entry): Entry {
  if (cleared(entry) !== entry) return cleared(entry)
  if (entry.number) return { ...entry, number: entry.number.slice(0, -1) }
  const words = entry.expression.split(' ').slice(0, -1)
  const number = words.pop() ?? ''
  return { number, expression: words.join(' '), pending: words.length > 0 }
}

/** Types "+" or "-". A "-" without a number begins a negative one. */
export function operationalTapB(before: Entry, operator: Operator): Entry {
  if (cleared(before) !== before) return cleared(before)
  const entry = { ...before, pending: true }
  if (!entry.number) return operator === '-' ? { ...entry, number: '-' } : entry
  if (isUnfinished(entry.number)) return entry
  return { ...entry, number: '', expression: `${entry.expression} ${entry.number} ${operator}`.trim() }
}

/** The "=" key. It replaces the number with the result. */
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
  // Rounding to twelve digits removes the binary rounding error of sums such as 0.1 + 0.2.
  if (decimals > 2) return Number(amounts.reduce((sum, amount) => sum + amount).toPrecision(12))
  // Infinity can't be added up in cents.
  return amounts.find((amount) => !Number.isFinite(amount)) ?? addUp(amounts)
}
