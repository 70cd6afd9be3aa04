import { channelsOf, glyphOn } from '@model/colour'

const tones = ['amber', 'blue', 'green', 'orange', 'red', 'teal', 'violet', 'danger', 'money-in', 'money-out'] as const

/** A colour of the theme by its name, or a record's own ("#RRGGBB"). */
export type Colour = (typeof tones)[number] | (string & {}) | null

/**
 * `:style="accent(habit.color)"` colours the tiles, tags, bars, rings, check marks and small buttons inside an
 * element. Their `colour` prop does the same for one of them; without any they take the theme's.
 */
export function accent(colour?: Colour) {
  if (!colour) return undefined
  return {
    '--accent': tones.some((tone) => tone === colour) ? `var(--${colour})` : colour,
    '--on-accent': channelsOf(colour) ? glyphOn(colour) : '#fff',
  }
}
