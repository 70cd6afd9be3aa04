import { channelsOf, gradientOf, groundOf, hexColour, inkOn, isDark, mixed, standingOut } from '@model/colour'
import { pageBg } from '@/utils/theme'

const tones = ['amber', 'blue', 'green', 'orange', 'red', 'teal', 'violet', 'danger', 'money-in', 'money-out'] as const

/** These are used as they are, and only need a little more contrast on a tint. */
const inks = ['danger', 'money-in', 'money-out']

/** The name of a theme colour, or a record's own colour ("#RRGGBB"). */
export type Colour = (typeof tones)[number] | (string & {}) | null

/**
 * The colour, made just dark enough for white text. At night it has to be darker. If the phone can't mix colours, the colour
 * itself is used.
 */
function ground(tone: string, [day, night] = [85, 60]) {
  if (tone === 'var(--danger)') return 'var(--danger-ground)'
  if (!CSS.supports('color', 'color-mix(in srgb, red, red)')) return tone
  return `color-mix(in srgb, ${tone} var(--by-day, ${day}%) var(--by-night, ${night}%), #000)`
}

const known = new Map<string, Record<string, string>>()

/** A value for light cards and one for dark ones. The theme around the element chooses between them (see theme.css). */
const eitherWay = (valueOn: (card: string, page: string) => string) =>
  `var(--by-day, ${valueOn('#FFFFFF', '#F5F6F8')}) var(--by-night, ${valueOn('#353836', '#353836')})`

/** Shades of a record's colour that can be seen and read, whatever colour it is. */
function looksOf(colour: string) {
  return {
    '--accent': colour,
    '--accent-mark': eitherWay((card) => standingOut(colour, mixed(card, colour, 0.18), 3.1)),
    '--accent-text': eitherWay((_, page) => standingOut(colour, mixed(page, colour, 0.22), 4.6)),
    '--accent-ground': groundOf(colour),
    '--accent-tile': gradientOf(colour, 2.7),
    '--accent-ink': inkOn(colour, 4.6),
    '--on-accent': '#fff',
  }
}

/**
 * `:style="accent(habit.color)"` colours the tiles, tags, bars, rings, check marks and small buttons inside an element. Their
 * `colour` prop does the same for one of them. Without either they have the theme's colour.
 *
 * In the styles of a component, `--accent` is for decoration, `--accent-mark` for lines, bars and glyphs, and `--accent-text` for
 * text on a card or a tint. `--on-accent` is for text on `--accent-ground` and for glyphs on `--accent-tile`. `--accent-ink` is
 * for the text of a small mark whose background is the colour itself.
 */
export function accent(colour?: Colour) {
  if (!colour) return undefined
  const hex = channelsOf(colour) ? colour : hexColour(colour)
  if (channelsOf(hex)) {
    if (!known.has(hex)) known.set(hex, looksOf(hex))
    return known.get(hex)
  }
  const tone = tones.some((tone) => tone === colour) ? `var(--${colour})` : colour
  return {
    '--accent': tone,
    '--accent-mark': tone,
    '--accent-text': `color-mix(in srgb, ${tone} ${inks.includes(colour) ? 80 : 50}%, var(--text))`,
    '--accent-ground': ground(tone),
    '--accent-tile': `linear-gradient(135deg, ${ground(tone)}, ${ground(tone, [70, 50])})`,
    '--accent-ink': `color-mix(in srgb, ${tone} 15%, #000)`,
    '--on-accent': '#fff',
  }
}

/** Gives a whole screen the colour of a record, including its buttons and chips: `<Screen :style="screenIn(colour)">`. */
export function screenIn(colour: string) {
  const look = accent(colour)!
  return {
    ...look,
    '--brand': look['--accent-mark'],
    '--brand-strong': look['--accent-text'],
    '--brand-text': look['--accent-text'],
    '--brand-soft': `color-mix(in srgb, ${colour} 20%, var(--card))`,
    '--on-brand': look['--on-accent'],
    '--button': gradientOf(colour),
    '--shadow-button': isDark(pageBg.value) ? 'none' : `0 8px 20px ${colour}52`,
  }
}
