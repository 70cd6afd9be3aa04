import { clamp, twoDigits } from './decimal'

/* Colours are texts such as "#1f6fb2". */

type Channels = [red: number, green: number, blue: number]

/** The three channels (0 to 255) of "#RRGGBB". Undefined if the colour has any other form. */
export function channelsOf(colour: string): Channels | undefined {
  const digits = /^#([\da-f]{6})$/i.exec(colour)?.[1]
  return digits ? ([0, 2, 4].map((at) => parseInt(digits.slice(at, at + 2), 16)) as Channels) : undefined
}
/** "#rrggbb" */
export const colourText = (channels: number[]) =>
  `#${channels.map((channel) => twoDigits(clamp(Math.round(channel), 0, 255).toString(16))).join('')}`

const [WHITE, DARK] = ['#FFFFFF', '#2E3832']

/** How bright a colour looks, from 0 to 1. A text that isn't a colour counts as white. */
function luminance(colour: string): number {
  const [red, green, blue] = (channelsOf(colour) ?? [255, 255, 255]).map((channel) =>
    channel > 10 ? ((channel / 255 + 0.055) / 1.055) ** 2.4 : channel / 255 / 12.92,
  ) as Channels
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}
/** The contrast between two colours, from 1 to 21. Text needs 4.5, and the outline of a control needs 3. */
export function contrast(one: string, other: string): number {
  const [less, more] = [luminance(one), luminance(other)].sort((a, b) => a - b) as [number, number]
  return (more + 0.05) / (less + 0.05)
}
/** White or dark, whichever is easier to read on this background. */
export const inkOn = (ground: string) => (contrast(WHITE, ground) > contrast(DARK, ground) ? WHITE : DARK)
/** Whether text on this background has to be light. */
export const isDark = (ground: string) => inkOn(ground) === WHITE

/** Mixes a part of the other colour into this one. The part is from 0 to 1. */
export function mixed(colour: string, other: string, part: number): string {
  const [from, to] = [channelsOf(colour), channelsOf(other)]
  return from && to ? colourText(from.map((channel, i) => channel + (to[i]! - channel) * part)) : colour
}
/** The same hue, made just dark enough to stand out from the background, or light enough on a dark one. */
export function standingOut(colour: string, ground: string, wanted = 4.5): string {
  const step = isDark(ground) ? 1 : -1
  const isEnough = (colour: string) => contrast(colour, ground) >= wanted
  if (isEnough(colour)) return colour
  // Lists call this for each of their colours. Seven halvings find the right step out of a hundred.
  let [less, more] = [0, 100]
  while (more - less > 1) {
    const way = Math.floor((less + more) / 2)
    if (isEnough(adjustColor(colour, way * step))) more = way
    else less = way
  }
  return adjustColor(colour, more * step)
}
/**
 * The colour as a background for text. It stays as it is if dark or white text can be read on it, and is darkened for white text
 * otherwise.
 */
export const groundOf = (colour: string) => (contrast(inkOn(colour), colour) < 4.5 ? standingOut(colour, WHITE) : colour)
/** The same for a large card or button. It shades away from the colour of its text. */
export function gradientOf(colour: string): string {
  const ground = groundOf(colour)
  return `linear-gradient(135deg, ${ground}, ${mixed(ground, isDark(ground) ? '#000000' : WHITE, 0.15)})`
}

/** Raises every channel by a percentage of its range. A negative one lowers it. */
export function adjustColor(colour: string, percent: number): string {
  const step = Math.sign(percent) * Math.round(2.55 * Math.abs(percent))
  const channels = channelsOf(colour)
  return channels ? colourText(channels.map((channel) => channel + step)) : colour
}

/** The same for a text that may not be a colour, which counts as white. */
export const lightenColor = (colour: string, percent: number) => (channelsOf(colour) ? adjustColor(colour, percent) : '#ffffff')
export const darkenColor = (colour: string, percent: number) => (channelsOf(colour) ? adjustColor(colour, -percent) : '#000000')

/** The same hue, light enough to read on a dark background. */
export function lightInk(colour: string): string {
  const channels = channelsOf(colour)
  if (!channels) return colour
  const [most, least] = [Math.max(...channels), Math.min(...channels)]
  const lightness = (most + least) / 510
  const wanted = Math.max(lightness, 0.94 - lightness / 2)
  // How far to go towards white to reach the wanted lightness.
  const way = lightness < 1 ? (wanted - lightness) / (1 - lightness) : 0
  return colourText(channels.map((channel) => channel + (255 - channel) * way))
}

/** A colour as "#rrggbb". Names and other forms stay as they are. */
export const hexColour = (colour: string) =>
  colour.toLowerCase().replace(/^rgb\((\d+), ?(\d+), ?(\d+)\)$/, (_, ...parts) => colourText(parts.slice(0, 3).map(Number)))

const HUES: [to: number, name: string][] = [
  [14, '红'],
  [42, '橙'],
  [66, '黄'],
  [88, '黄绿'],
  [160, '绿'],
  [196, '青'],
  [248, '蓝'],
  [290, '紫'],
  [338, '玫红'],
  [360, '红'],
]
/** Where the colour is on the colour wheel, in degrees from red. */
function degreesOf([red, green, blue]: Channels, most: number, range: number): number {
  if (most === red) return (60 * ((green - blue) / range) + 360) % 360
  return most === green ? 120 + 60 * ((blue - red) / range) : 240 + 60 * ((red - green) / range)
}
function nameOf(colour: string): string {
  const channels = channelsOf(colour)
  if (!channels) return colour
  const [most, least] = [Math.max(...channels), Math.min(...channels)]
  const [range, lightness] = [most - least, (most + least) / 510]
  if (lightness > 0.97) return '白'
  if (lightness < 0.06) return '黑'
  const isGrey = range < 18
  const hue = isGrey ? '灰' : HUES.find(([to]) => degreesOf(channels, most, range) <= to)![1]
  if (lightness > 0.78) return `浅${hue}`
  if (lightness < 0.42) return `深${hue}`
  return !isGrey && range < 48 ? `灰${hue}` : hue
}
/** The names of a palette's colours. Those that look much alike are numbered: "浅蓝", "浅蓝2", "浅蓝3". */
export function colourNames(palette: readonly string[]): string[] {
  const counts = new Map<string, number>()
  return palette.map((colour) => {
    const name = nameOf(colour)
    const count = (counts.get(name) ?? 0) + 1
    counts.set(name, count)
    return count > 1 ? name + count : name
  })
}
