import { TARGET_COLOUR, type Target, type TargetState } from '@model/books/target'
import type { Colour } from '@/components/accent'
import type { GlyphName } from '@/components/glyphs'

export const colourOf = ({ remark }: Partial<Pick<Target, 'remark'>>) => remark || TARGET_COLOUR

/** In the order of the tabs in the list. */
export const STATES: Record<TargetState, { text: string; colour: Colour; glyph: GlyphName }> = {
  running: { text: '进行中', colour: 'blue', glyph: 'flag-fill' },
  expired: { text: '已过期', colour: 'orange', glyph: 'clock' },
  completed: { text: '已完成', colour: 'green', glyph: 'check-circle-fill' },
}

export const NOTE = { label: '记录心得', placeholder: '记录这一刻的感想...' }
