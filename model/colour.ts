import { clamp, twoDigits } from './decimal'

/* Colours are texts: "#" and six hexadecimal digits. */

type Channels = [red: number, green: number, blue: number]

/** The three channels (0 to 255) of "#RRGGBB"; undefined for a colour in any other form. */
export function channelsOf(colour: string): Channels | undefined {
  const digits = /^#([\da-f]{6})$/i.exec(colour)?.[1]
  return digits ? ([0, 2, 4].map((at) => parseInt(digits.slice(at, at + 2), 16)) as Channels) : undefined
}
/** "#rrggbb" */
export const colourText = (channels: number[]) =>
  `#${channels.map((channel) => twoDigits(clamp(Math.round(channel), 0, 255).toString(16))).join('')}`

/** How bright the eye finds a colour, 0 to 255. */
function brightness(colour: string): number {
  const [red, green, blue] = channelsOf(colour) ?? [255, 255, 255]
  return 0.299 * red + 0.587 * green + 0.114 * blue
}
/** Whether text on this ground has to be light. */
export const isDark = (ground: string) => brightness(ground) < 145
/** Whether dark text reads better on a coloured card than white. */
export const isLight = (colour: string) => brightness(colour) > 168
/** The colour of a glyph on a coloured square: white, unless it would fade. */
export const glyphOn = (square: string) => (brightness(square) > 185 ? '#3D4A42' : '#FFFFFF')

/** Every channel raised by so many hundredths of its range; lowered when negative. */
export function adjustColor(colour: string, percent: number): string {
  const channels = channelsOf(colour)
  return channels ? colourText(channels.map((channel) => channel + Math.sign(percent) * Math.round(2.55 * Math.abs(percent)))) : colour
}

/** The same for a colour that has to be one: white for any other text. */
export const lightenColor = (colour: string, percent: number) => (channelsOf(colour) ? adjustColor(colour, percent) : '#ffffff')
export const darkenColor = (colour: string, percent: number) => (channelsOf(colour) ? adjustColor(colour, -percent) : '#000000')

/** The same hue, light enough to be read on a dark ground. */
export function lightInk(colour: string): string {
  const channels = channelsOf(colour)
  if (!channels) return colour
  const [most, least] = [Math.max(...channels), Math.min(...channels)]
  const lightness = (most + least) / 510
  const wanted = Math.max(lightness, 0.94 - lightness / 2)
  // Towards white, by the part of the way that reaches the wanted lightness.
  const way = lightness < 1 ? (wanted - lightness) / (1 - lightness) : 0
  return colourText(channels.map((channel) => channel + (255 - channel) * way))
}

/** A colour as "#rrggbb"; names and other forms stay as they are. */
export const hexColour = (colour: string) =>
  colour.toLowerCase().replace(/^rgb\((\d+), ?(\d+), ?(\d+)\)$/, (_, ...parts) => colourText(parts.slice(0, 3).map(Number)))

/** A colour so pale that a mark in it would be lost on a white card, made just deep enough; any other stays. */
export const markColour = (colour: string) => (brightness(colour) > 205 ? darkenColor(colour, (brightness(colour) - 190) / 2.55) : colour)
