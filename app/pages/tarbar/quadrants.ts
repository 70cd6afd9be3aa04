/** The four quadrants of matters by their code (`typeId`), in the order of the board. */
export const QUADRANTS = [
  { code: 1, mark: 'Ⅰ', title: 'Ⅰ 重要且紧急', colour: '#E92228', tint: 'rgba(233, 34, 40, 0.12)' },
  { code: 2, mark: 'Ⅱ', title: 'Ⅱ 重要不紧急', colour: '#FAA00B', tint: 'rgba(250, 160, 11, 0.12)' },
  { code: 3, mark: 'Ⅲ', title: 'Ⅲ 紧急不重要', colour: '#5F9AE1', tint: 'rgba(95, 154, 225, 0.12)' },
  { code: 4, mark: 'Ⅳ', title: 'Ⅳ 不紧急不重要', colour: '#49C87F', tint: 'rgba(73, 200, 127, 0.12)' },
] as const
export type Quadrant = (typeof QUADRANTS)[number]
export type QuadrantCode = Quadrant['code']
