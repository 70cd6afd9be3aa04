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

/** Converts a channel (0 to 255) to the amount of light that it stands for, from 0 to 1, and back. */
const lightOf = (channel: number) => (channel > 10 ? ((channel / 255 + 0.055) / 1.055) ** 2.4 : channel / 255 / 12.92)
const channelOf = (light: number) => 255 * (light > 0.0031 ? 1.055 * light ** (1 / 2.4) - 0.055 : 12.92 * Math.max(0, light))

/** How bright a colour looks, from 0 to 1. A text that isn't a colour counts as white. */
function luminance(colour: string): number {
  const [red, green, blue] = (channelsOf(colour) ?? [255, 255, 255]).map(lightOf) as Channels
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}
/** The contrast between two colours, from 1 to 21. Text needs 4.5, and the outline of a control needs 3. */
export function contrast(one: string, other: string): number {
  const [less, more] = [luminance(one), luminance(other)].sort((a, b) => a - b) as [number, number]
  return (more + 0.05) / (less + 0.05)
}
/** Whether text on this background has to be light. */
export const isDark = (ground: string) => contrast(WHITE, ground) > contrast(DARK, ground)

/** Mixes a part of the other colour into this one. The part is from 0 to 1. */
export function mixed(colour: string, other: string, part: number): string {
  const [from, to] = [channelsOf(colour), channelsOf(other)]
  return from && to ? colourText(from.map((channel, i) => channel + (to[i]! - channel) * part)) : colour
}

/** A colour as the eye sees it (OKLCH): its lightness from 0 to 1, how vivid it is, and its hue in degrees. */
type Seen = [lightness: number, vividness: number, hue: number]

function seen(channels: Channels): Seen {
  const [red, green, blue] = channels.map(lightOf) as Channels
  const long = Math.cbrt(0.4122 * red + 0.5363 * green + 0.0514 * blue)
  const middle = Math.cbrt(0.2119 * red + 0.6807 * green + 0.1074 * blue)
  const short = Math.cbrt(0.0883 * red + 0.2817 * green + 0.63 * blue)
  const a = 1.978 * long - 2.4286 * middle + 0.4506 * short
  const b = 0.0259 * long + 0.7828 * middle - 0.8087 * short
  return [0.2105 * long + 0.7936 * middle - 0.0041 * short, Math.hypot(a, b), (Math.atan2(b, a) * 180) / Math.PI]
}
function textOf([lightness, vividness, hue]: Seen): string {
  const a = vividness * Math.cos((hue * Math.PI) / 180)
  const b = vividness * Math.sin((hue * Math.PI) / 180)
  const long = (lightness + 0.3963 * a + 0.2158 * b) ** 3
  const middle = (lightness - 0.1056 * a - 0.0639 * b) ** 3
  const short = (lightness - 0.0895 * a - 1.2915 * b) ** 3
  const red = 4.0767 * long - 3.3077 * middle + 0.231 * short
  const green = -1.2684 * long + 2.6098 * middle - 0.3413 * short
  const blue = -0.0042 * long - 0.7034 * middle + 1.7076 * short
  return colourText([red, green, blue].map(channelOf))
}

const [AMBER, GREEN] = [56, 125]
/**
 * The same colour at another lightness. A pale colour that is darkened also becomes more vivid, because it would look grey
 * otherwise. A yellow moves towards amber, because it would look olive.
 */
function atLightness([from, vividness, hue]: Seen, to: number): string {
  if (to > from) return textOf([to, (vividness * (1 - to)) / (1 - from), hue])
  const way = 1 - to / from
  const isYellow = hue > AMBER && hue < GREEN
  const turn = isYellow ? Math.min(1, 2.4 * way) * Math.min(1, (GREEN - hue) / 20) : 0
  return textOf([to, Math.max(vividness, Math.min(0.13, vividness * (1 + 5 * way * way))), hue - (hue - AMBER) * turn])
}
/** The same hue, made just dark enough to stand out from the background, or light enough on a dark one. */
export function standingOut(colour: string, ground: string, wanted = 4.5): string {
  const channels = channelsOf(colour)
  if (!channels || contrast(colour, ground) >= wanted) return colour
  const own = seen(channels)
  let [less, more] = [own[0], isDark(ground) ? 1 : 0]
  for (let halving = 0; halving < 8; halving++) {
    const between = (less + more) / 2
    if (contrast(atLightness(own, between), ground) >= wanted) more = between
    else less = between
  }
  return atLightness(own, more)
}
/** The colour as a background for white text, darkened if it is too light for that. */
export const groundOf = (colour: string, wanted = 4.6) => standingOut(colour, WHITE, wanted)
/** The same for a large card or button. A tile with a white glyph in its middle needs a contrast of 2.7 where it begins. */
export function gradientOf(colour: string, wanted?: number): string {
  const ground = groundOf(colour, wanted)
  return `linear-gradient(135deg, ${ground}, ${mixed(ground, '#000000', 0.15)})`
}
/** White or a dark shade of the background, for a glyph on a colour that can't be darkened. Text needs a contrast of 4.6. */
export const inkOn = (ground: string, wanted = 3) => (contrast(WHITE, ground) < wanted ? standingOut(ground, ground, wanted) : WHITE)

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
