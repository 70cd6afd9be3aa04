/* Calculates as a person would on paper, without binary rounding errors. For amounts of money see `money.ts`. */

/** "07" */
export const twoDigits = (n: number | string) => String(n).padStart(2, '0')

/** Keeps the value within the bounds. If they cross, `least` wins. */
export const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most))

/** Moves the decimal point in the number's text, since 1.005 times 100 would be 100.49999… */
export function shift(value: number, places: number): number {
  const [digits, exponent = '0'] = String(value).split('e')
  return Number(`${digits}e${+exponent + places}`)
}

/**
 * Rounds halves away from zero: `round(1.005, 2)` is 1.01. A product that is a tiny bit below a half is treated as a half. A
 * result that isn't a number, such as 0 / 0, becomes 0.
 */
export function round(value: number, decimals = 0): number {
  if (!Number.isFinite(value)) return 0
  const size = shift(Math.round(shift(+Math.abs(value).toPrecision(15), decimals)), -decimals)
  return value < 0 && size ? -size : size
}

/** The same as text, with all its decimals: `fixed(2, 1)` is "2.0". */
export const fixed = (value: number, decimals: number) => round(value, decimals).toFixed(decimals)

function decimalsOf(value: number): number {
  const [digits, exponent = '0'] = String(value).split('e')
  return (digits!.split('.')[1]?.length ?? 0) - +exponent
}

/** The exact sum, to ten decimals: ten times 0.1 is 1. Missing values count as 0. */
export function sum(values: readonly (number | null | undefined)[]): number {
  const numbers = values.map((value) => value || 0)
  const places = numbers.reduce((most, value) => Math.min(10, Math.max(most, decimalsOf(value))), 0)
  const units = numbers.reduce((total, value) => total + Math.round(shift(value, places)), 0)
  return shift(units, -places)
}

/** The rounded average. Without any values it is 0. */
export const average = (values: readonly number[], decimals = 0) => round(sum(values) / values.length, decimals)
