/** The percentage of `max` that a value is, from 0 to 100. If `max` is 0, it is 0. */
export const percentOf = (value: number, max: number) => (max > 0 && value > 0 ? Math.min(100, (100 * value) / max) : 0)
