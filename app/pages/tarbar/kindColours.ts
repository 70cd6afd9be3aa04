import type { ViewRow } from '@model/feature'
import { ENTRY_TYPES, type EntryType, KIND_NAMES } from '@model/books/view/entry'

/* The colours for the kinds of the View tab, in the order of their switches. */

export const THEMES = [
  { id: 'original', name: '经典活力', colours: ['#69E166', '#AA55FF', '#349BF8', '#45A5F9', '#FFAC31'] },
  { id: 'morandi', name: '莫兰迪', colours: ['#7EC8A3', '#9B8DC9', '#7BA7C9', '#6BAFB2', '#D4A574'] },
  { id: 'fresh', name: '清新自然', colours: ['#5BC0A0', '#A78BDB', '#5BA3D9', '#4DBFBF', '#F5A962'] },
  { id: 'macaron', name: '马卡龙', colours: ['#98D9A8', '#C9A8E2', '#A8C8E8', '#8DD5D5', '#F8C291'] },
] as const
export const DEFAULT_THEME = THEMES[3]

export const PALETTES = {
  推荐颜色: `#69E166 #5BC0A0 #98D9A8 #7EC8A3 #6BCB77 #00C9A7 #AA55FF #A78BDB #C9A8E2 #9B8DC9 #6C5CE7 #A66CFF #349BF8 #5BA3D9 #A8C8E8
    #7BA7C9 #4D96FF #3D5A80 #45A5F9 #4DBFBF #8DD5D5 #6BAFB2 #00B8A9 #98C1D9 #FFAC31 #F5A962 #F8C291 #D4A574 #FFA94D #F8B739`.split(/\s+/),
  更多颜色: `#FF6B6B #EE5A5A #FF5D5D #E17055 #FF8E72 #FF6FB5 #FFD93D #FDCB6E #F6E58D
    #FFEAA7 #DFE6E9 #B2BEC3 #74B9FF #81ECEC #55EFC4 #00CEC9 #A29BFE #FDA7DF`.split(/\s+/),
}

export interface ColourChoice {
  /** The id of a theme, or "custom" once the user has chosen a single colour. */
  currentTheme: string
  moduleColors: Record<number, string>
}

export function colorOfIndex({ currentTheme, moduleColors }: ColourChoice, index: number): string {
  const { colours } = THEMES.find(({ id }) => id === currentTheme) ?? DEFAULT_THEME
  return moduleColors[index] || (colours[index] ?? DEFAULT_THEME.colours[0])
}

export type ColourMap = Record<EntryType, string>

export function buildColorMap(rows: readonly ViewRow[], choice: ColourChoice) {
  const placeOf = (type: EntryType) => rows.findIndex(({ featureName }) => featureName === KIND_NAMES[type])
  return Object.fromEntries(ENTRY_TYPES.map((type) => [type, colorOfIndex(choice, placeOf(type))])) as ColourMap
}
