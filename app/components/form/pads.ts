/* The kinds of keypads. Each of their keys adds one character. */

export const PADS = {
  number: { name: '数字键盘', longest: Infinity },
  card: { name: '身份证键盘', longest: 18 },
  car: { name: '车牌号键盘', longest: 8 },
}
export type PadMode = keyof typeof PADS

export const DIGITS = '7894561230'
/** A licence plate begins with a character of the first page and continues with the second. Both pages have the same number of keys. */
export const PLATE_PAGES = [
  '京津沪渝冀豫云辽黑湘皖鲁新苏浙赣鄂桂甘晋蒙陕吉闽贵粤青藏川宁琼港澳使领学警挂',
  '1234567890ABCDEFGHJKLMNOPQRSTUVWXYZ学警挂',
]

export function shuffled(keys: string): string {
  const left = [...keys]
  return Array.from(keys, () => left.splice(Math.floor(Math.random() * left.length), 1)[0]).join('')
}
