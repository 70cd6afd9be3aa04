import type { Weighing } from '@model/books/weight'

/** The two times of day, by the field that contains their value. */
export const TIMES = [
  { field: 'weight', text: '早上', glyph: 'sun', colour: '#7a9e7e' },
  { field: 'weight1', text: '晚上', glyph: 'moon', colour: '#8e97c9' },
] as const satisfies { field: keyof Weighing; [more: string]: string }[]

export const [RISE, FALL, EVEN, WARNING, DONE, TARGET] = ['#c47474', '#7a9e7e', '#9aa89c', '#c4a574', '#5c7d60', '#e44d8f']

export const changeColour = (change: number) => (change > 0 ? RISE : change < 0 ? FALL : EVEN)

/** "▲", "▼" or "－". `signs` are those for an increase and a decrease. */
export const changeSign = (change: number, signs = '▲▼') => (change ? signs[change > 0 ? 0 : 1] : '－')
