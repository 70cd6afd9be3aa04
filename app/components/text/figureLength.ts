/** How many digits wide a figure is. A Chinese character takes nearly two; a unit is written small. */
export const figureLength = (text: string, unit = '') => text.length + 0.75 * (text.match(/\p{Script=Han}/gu)?.length ?? 0) + unit.length
