/** The four quadrants of matters by their code (`typeId`), in the order in which they are shown. */
export const QUADRANTS = [
  { code: 1, mark: 'Ⅰ', title: 'Ⅰ 重要且紧急', colour: '#E92228' },
  { code: 2, mark: 'Ⅱ', title: 'Ⅱ 重要不紧急', colour: '#FAA00B' },
  { code: 3, mark: 'Ⅲ', title: 'Ⅲ 紧急不重要', colour: '#5F9AE1' },
  { code: 4, mark: 'Ⅳ', title: 'Ⅳ 不紧急不重要', colour: '#49C87F' },
] as const
export type Quadrant = (typeof QUADRANTS)[number]
export type QuadrantCode = Quadrant['code']
