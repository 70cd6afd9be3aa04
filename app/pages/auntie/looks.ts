import { FERTILE, OVULATION, PREDICTED, SAFE } from '@model/books/auntie'

export const VIOLET = '#B8A5C7'
export const ROSE = '#E8A5B8'

/** A recorded day of the period, in addition to the types of the forecast. */
export const RECORDED = 8
/** The kinds of day, in the order of the legend. */
export const PHASES = [
  { type: RECORDED, name: '月经期', colour: '#ED5150', fill: 'linear-gradient(135deg, #FC865D, #ED5150)', text: '#3A0A10' },
  { type: PREDICTED, name: '预测期', colour: '#FF60B9', fill: '#FFC6E6', text: '#8E2159' },
  { type: SAFE, name: '安全期', colour: '#07C160' },
  { type: FERTILE, name: '排卵期', colour: '#FF9F14' },
  { type: OVULATION, name: '排卵日', colour: '#FF9F14' },
]
