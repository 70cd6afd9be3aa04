import { isDark } from '../colour'
import { type RecordOf, fitting, flag, recordKind, required, sealed, text, wordless } from '../fields'

export const bank = recordKind('bank', {
  cardNumber: sealed(
    required(
      fitting(text(23, '卡号'), (number) => /^[\d ]+$/.test(number)),
      '请输入卡号',
    ),
  ),
  bankName: text(50, '银行名称'),
  branch: text(50, '开户行'),
  cardType: text(50, '卡类型'),
  cardHolder: text(20, '持卡人'),
  password: wordless(sealed(text(32, '支付密码'))),
  /** The background of the card, as a gradient in CSS. */
  background: wordless(text(200, '卡片颜色')),
  isTop: flag('置顶'),
})
export type Bank = RecordOf<typeof bank>

/** The digits in the typed text, at most 19, in groups of four. */
export const groupedNumber = (typed: string) =>
  typed
    .replace(/\D/g, '')
    .slice(0, 19)
    .replace(/\d{4}(?=\d)/g, '$& ')

function gradient(colours: string) {
  const stops = colours.split(' ').map((colour, i, all) => `${colour} ${(100 * i) / (all.length - 1)}%`)
  return `linear-gradient(135deg, ${stops.join(', ')})`
}

const FACE_COLOURS: [name: string, colours: string][] = [
  ['尊享黑', '#1a1a2e #16213e'],
  ['商务灰', '#232526 #414345'],
  ['星空紫', '#0f0c29 #302b63 #24243e'],
  ['中国红', '#c31432 #240b36'],
  ['工行红', '#ed213a #93291e'],
  ['玫瑰红', '#cb356b #bd3f32'],
  ['建行蓝', '#0052d4 #4364f7 #6fb1fc'],
  ['深海蓝', '#1e3c72 #2a5298'],
  ['天空蓝', '#2193b0 #6dd5ed'],
  ['商务蓝', '#0f2027 #203a43 #2c5364'],
  ['农行绿', '#134e5e #71b280'],
  ['翡翠绿', '#11998e #38ef7d'],
  ['邮储绿', '#1d976c #93f9b9'],
  ['招行橙', '#f12711 #f5af19'],
  ['浦发紫', '#8e2de2 #4a00e0'],
  ['民生粉', '#f093fb #f5576c'],
  ['白金卡', '#bdc3c7 #2c3e50'],
  ['铂金卡', '#c9d6ff #e2e2e2'],
  ['黑金卡', '#434343 #000000'],
  ['金卡', '#f7971e #ffd200'],
  ['彩虹卡', '#833ab4 #fd1d1d #fcb045'],
  ['火焰橙', '#ee0979 #ff6a00'],
  ['梦幻紫', '#667eea #764ba2'],
  ['冰川蓝', '#4facfe #00f2fe'],
  ['豆沙粉', '#B5838D #E5989B'],
  ['烟粉色', '#C9A9B8 #E8D5DC'],
  ['玫瑰灰', '#D4A5A5 #F5E6E0'],
  ['雾霾蓝', '#7B96A5 #A5C4D4'],
  ['静谧蓝', '#8B9DC3 #C5D5E8'],
  ['灰调蓝', '#6B7A8C #A8B5C4'],
  ['苔藓绿', '#7D9A8C #A8C4B5'],
  ['薄荷绿', '#9BBFB3 #C5D9D2'],
  ['橄榄绿', '#8A9A8E #B8C9BC'],
  ['薰衣草', '#9F8AC6 #C4B5D4'],
  ['丁香紫', '#A89BC9 #D5CBE8'],
  ['焦糖色', '#A67C52 #C9A87C'],
  ['奶茶色', '#C9B99A #E0D5C5'],
  ['摩卡棕', '#9C8B7A #C4B8A9'],
  ['高级灰', '#8D8D8D #B8B8B8'],
  ['银灰色', '#9A9A9A #D0D0D0'],
]
export const FACES = FACE_COLOURS.map(([name, colours]) => ({ name, background: gradient(colours) }))

const DEFAULT_FACES = [
  '#667eea #764ba2',
  '#f093fb #f5576c',
  '#4facfe #00f2fe',
  '#43e97b #38f9d7',
  '#fa709a #fee140',
  '#a18cd1 #fbc2eb',
  '#ff9a9e #fad0c4',
  '#667eea #764ba2',
].map(gradient)
/** The background of a card without one of its own, by its position in the list. */
export const defaultFace = (place: number) => DEFAULT_FACES[place % DEFAULT_FACES.length]!

/** Whether white text would be hard to read on it. */
export const isPaleFace = (background: string) => !!background.match(/#[\da-f]{6}/gi)?.every((colour) => !isDark(colour))
