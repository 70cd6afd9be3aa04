/** How many hundredths of `max` a value is, 0 to 100. Of nothing, it is none. */
export const percentOf = (value: number, max: number) => (max > 0 && value > 0 ? Math.min(100, (100 * value) / max) : 0)
