import { shift } from './decimal'

/* Amounts are added up in whole cents, to avoid binary rounding errors. */

/** Turns an amount into whole cents, and rounds halves away from zero. */
export function toCents(amount: number): number {
  // Nearly all amounts have at most two decimals.
  const cents = Math.round(amount * 100)
  if (cents / 100 === amount) return cents
  return Math.sign(amount) * Math.round(shift(Math.abs(amount), 2))
}

export const addUp = (amounts: readonly number[]) => amounts.reduce((cents, amount) => cents + toCents(amount), 0) / 100

/** Whether the typed text is an amount. */
export const isAmount = (text: string | number) => String(text).trim() !== '' && Number.isFinite(Number(text))

/** "1,234.50". The browser's own formatter would take a tenth of a second to set up on a slow phone. */
export function moneyText(amount: number | null | undefined) {
  const cents = toCents(amount || 0)
  if (!Number.isFinite(cents)) return '∞'
  const digits = BigInt(Math.abs(cents)).toString().padStart(3, '0')
  return `${cents < 0 ? '-' : ''}${digits.slice(0, -2).replace(/\B(?=(\d{3})+$)/g, ',')}.${digits.slice(-2)}`
}
/** "1,234.5", without trailing zeros. */
export const shortMoney = (amount: number | null | undefined) => moneyText(amount).replace(/\.00$|0$/, '')

/** How the app shows money: "¥1,234.50". The amount of a budget, a plan or a trip is shown short: `yuan(5000, shortMoney)`. */
export const yuan = (amount: number | null | undefined, write = moneyText) =>
  `${(amount ?? 0) < 0 ? '-' : ''}¥${write(Math.abs(amount ?? 0))}`
