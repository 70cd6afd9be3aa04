/* Colours are texts: "#" and six hexadecimal digits. */

const channels = (colour: string) => [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16) || 0)

/** The colour with each of its parts moved up by so many percent of the scale. */
export function lightenColor(colour: string, percent: number): string {
  if (!/^#[\da-f]/i.test(colour)) return '#ffffff'
  const step = Math.round(2.55 * percent)
  const parts = channels(colour).map((part) => Math.max(0, Math.min(255, part + step)))
  return `#${parts.map((part) => part.toString(16).padStart(2, '0')).join('')}`
}

/** Whether dark text reads better on the colour than white. */
export function isLight(colour: string): boolean {
  const [red, green, blue] = channels(colour) as [number, number, number]
  return 0.299 * red + 0.587 * green + 0.114 * blue > 168
}

/** A colour as "#rrggbb"; names and other forms stay as they are. */
export const hexColour = (colour: string) =>
  colour.toLowerCase().replace(
    /^rgb\((\d+), ?(\d+), ?(\d+)\)$/,
    (_, ...parts) =>
      `#${parts
        .slice(0, 3)
        .map((part) => (+part).toString(16).padStart(2, '0'))
        .join('')}`,
  )
