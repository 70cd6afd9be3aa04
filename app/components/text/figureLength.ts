/** The width of a figure in digits. A Chinese character is nearly as wide as two, and a unit is written smaller. */
export const figureLength = (text: string, unit = '') => text.length + 0.75 * (text.match(/\p{Script=Han}/gu)?.length ?? 0) + unit.length
