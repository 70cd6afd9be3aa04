import { type Thing, colourOf } from '@model/books/markTimes/thing'
import { screenIn } from '@/components/accent'
import type { GlyphName } from '@/components/glyphs'

/** Gives a whole screen the colour of the type. */
export const tintOf = (thing?: Thing) => screenIn(colourOf(thing))

/** In the order of their codes, which begin with 1. */
export const fieldTypes: { text: string; about: string; glyph: GlyphName }[] = [
  { text: '数值', about: '记录数字，如次数、金额等', glyph: 'chart-bar' },
  { text: '文本', about: '输入文字内容', glyph: 'article' },
  { text: '单选', about: '从多个选项中选择一个', glyph: 'radio-button' },
  { text: '多选', about: '从多个选项中选择多个', glyph: 'check-square' },
  { text: '开关', about: '是/否，开/关状态', glyph: 'toggle-right' },
  { text: '图片', about: '上传图片附件', glyph: 'image' },
  { text: '评分', about: '星级打分评价', glyph: 'star' },
]
export const fieldType = (code: number) => fieldTypes[code - 1] ?? { text: '未知', glyph: 'question' as const }
