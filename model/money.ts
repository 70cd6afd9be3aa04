/*
 * Amounts are added in whole cents, so that no binary tail ever shows.
 */

/** The whole cents of an amount, halves away from zero. */
export function toCents(amount: number): number {
  // toFixed sees the exact binary value (1.005 is 1.00499…), the text of the number what was typed.
  const [digits, exponent = '0'] = String(Math.abs(amount)).split('e')
  return Math.sign(amount) * Math.round(Number(`${digits}e${+exponent + 2}`))
}

export const addUp = (amounts: readonly number[]) => amounts.reduce((cents, amount) => cents + toCents(amount), 0) / 100

/** Whether a typed text is an amount. */
export const isAmount = (text: string | number) => String(text).trim() !== '' && Number.isFinite(Number(text))

const twoDecimals = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
const asShort = new Intl.NumberFormat('en-US', { maximumFractionDigits: 2 })

/** "1,234.50" */
export const moneyText = (amount: number | null | undefined) => twoDecimals.format(amount || 0)
/** "1,234.5": without trailing zeros. */
export const shortMoney = (amount: number | null | undefined) => asShort.format(amount || 0)
