export const DAY_PARTS = ['早晨课节', '上午课节', '下午课节', '晚上课节']

/** The kinds of schools, with their years and the terms of each year. */
export const LEVELS = [
  { name: '大学', glyph: 'graduation-cap-fill', years: ['大一', '大二', '大三', '大四', '大五'], terms: 3 },
  { name: '高中', glyph: 'exam-fill', years: ['高一', '高二', '高三'], terms: 2 },
  { name: '初中', glyph: 'book-open-text-fill', years: ['七年级', '八年级', '九年级'], terms: 2 },
  { name: '小学', glyph: 'note-pencil-fill', years: ['一年级', '二年级', '三年级', '四年级', '五年级', '六年级'], terms: 2 },
  { name: '其他', glyph: 'squares-four-fill', years: [], terms: 0 },
] as const
export type Level = (typeof LEVELS)[number]
