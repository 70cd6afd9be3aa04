import { SYSTEM_CLASSES, TYPE_CLASSES } from '@model/books/card'
import { drawingPath } from '@/components/drawings'
import { useCategories } from '@/use/useCategories'

/** By the kind of card. */
export const CARD_LOOKS = [
  { picture: drawingPath('ticket'), colour: 'orange' },
  { picture: drawingPath('credit-card'), colour: 'teal' },
  { picture: drawingPath('spiral-calendar'), colour: 'blue' },
] as const

export const CYCLE_NAMES = ['月度', '季度', '年度', '永久']
/** Something that was bought for good has this as its last day. */
export const LAST_DAY = '2200-12-31'

/** What is wrong with a typed amount or count, if anything. An empty one is allowed. */
export const amountFault = (typed: string) => (!/^\s*\d*\.?\d*\s*$/.test(typed) || typed.trim() === '.' ? '请输入正确的金额' : '')
export const countFault = (typed: string) => (/^\s*\d*\s*$/.test(typed) ? '' : '请输入正确的次数')

export const useTypeClasses = (none?: string) => useCategories(TYPE_CLASSES, { none, standing: SYSTEM_CLASSES })
