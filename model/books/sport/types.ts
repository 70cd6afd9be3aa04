import { type RecordOf, code, colour, flag, jsonText, ranged, recordKind, required, text, whole, worded } from '../../fields'
import { is, readJson } from '../../shape'
import { OLD_ICONS } from './icons'

/** The `type` of a sport is the position of its category in this list, starting at 1. */
export const CATEGORIES = [
  { key: 'aerobic', label: '有氧(心肺)运动' },
  { key: 'strength', label: '力量(抗阻)练习' },
  { key: 'ball', label: '球类运动' },
  { key: 'traditional', label: '中国传统运动' },
  { key: 'flexibility', label: '牵拉(柔韧性)练习' },
  { key: 'other', label: '其他' },
] as const

/** What a check-in can record, in the order of the form. */
export const MEASURES = [
  { key: 'duration', label: '运动时长', unit: '分钟', keys: 'numeric' },
  { key: 'distance', label: '运动距离', unit: '公里', keys: 'decimal' },
  { key: 'pace', label: '平均配速', unit: '分/公里', keys: 'decimal' },
  { key: 'heartRate', label: '平均心率', unit: '次/分', keys: 'numeric' },
  { key: 'count', label: '运动次数', unit: '次', keys: 'numeric' },
  { key: 'sets', label: '训练组数', unit: '组', keys: 'numeric' },
  { key: 'weight', label: '训练重量', unit: 'kg', keys: 'decimal' },
] as const
export type Measure = (typeof MEASURES)[number]['key']

export const COLOURS = ['#3B82F6', '#22C55E', '#F59E0B', '#EF4444', '#8B5CF6', '#06B6D4', '#F97316', '#64748B'] as const

const config = is.object({
  fields: is.optional(is.list(is.text(20), 20)),
  category: is.optional(is.text(20)),
  unit: is.optional(is.text(10)),
})

export const sportType = recordKind('sportType', {
  type: worded(code([1, 2, 3, 4, 5, 6], '运动分类'), ['', ...CATEGORIES.map(({ label }) => label)]),
  name: required(text(20, '类型名称'), '请输入类型名称'),
  colour: colour('颜色', COLOURS[0]),
  /** An emoji, the path of a picture, or a name such as "tn-icon-fire". */
  icon: text(200, '图标', '🏃'),
  config: jsonText(config, '类型设置'),
  seq: ranged(whole('顺序', 0), 0, 1_000_000),
  remark: text(100, '备注'),
  status: flag('状态'),
})
export type SportType = RecordOf<typeof sportType>
/** A sport as plan items and check-ins return it. It is there even if the sport was deleted. */
export type Sport = Pick<SportType, 'id' | 'name' | 'colour' | 'icon' | 'config'>
export type SportTemplate = Sport & Pick<SportType, 'type' | 'seq'>

const CATEGORY_WORDS = [
  [/跑|步行|走|游泳|骑|单车|椭圆|登山|爬楼/, 'aerobic'],
  [/力量|俯卧撑|深蹲|卧推|硬拉|训练|哑铃|杠铃|引体|卷腹/, 'strength'],
  [/球|乒乓/, 'ball'],
  [/太极|八段锦|五禽戏|传统/, 'traditional'],
  [/瑜伽|拉伸|牵拉|柔韧/, 'flexibility'],
] as const
const UNIT_WORDS = [
  [/跑|走|步行|游泳|骑|单车|距离/, '公里'],
  [/俯卧撑|深蹲|引体|次数/, '次'],
  [/力量|训练|哑铃|杠铃/, '组'],
] as const
const getDefaultCategory = (name: string) => CATEGORY_WORDS.find(([words]) => words.test(name))?.[1] ?? 'aerobic'
const getDefaultUnit = (name: string) => UNIT_WORDS.find(([words]) => words.test(name))?.[1] ?? '分钟'

/** The settings of a sport. What is missing follows from its name. */
export function configOf({ name, config: stored }: Pick<Sport, 'name' | 'config'>) {
  const { fields = [], category, unit } = readJson(config, stored) ?? {}
  const measures = new Set(fields.map((key) => (key === 'calories' ? 'count' : key)))
  return {
    fields: measures.size ? [...measures] : ['duration'],
    category: category || getDefaultCategory(name),
    unit: unit || getDefaultUnit(name),
  }
}

export const measuresText = (sport: Sport) =>
  configOf(sport)
    .fields.map((key) => MEASURES.find((measure) => measure.key === key)?.label ?? key)
    .join('、')

/** The screen of all sports groups them by their code. */
export function groupByCode<T extends Pick<SportType, 'type'>>(types: readonly T[]) {
  const groups = CATEGORIES.map(({ label }, i) => ({ label, types: types.filter(({ type }) => type === i + 1) }))
  return groups.filter(({ types }) => types.length)
}

/** The form of a check-in groups them by their settings, and has other labels. */
export function groupByConfig<T extends Sport>(types: readonly T[]) {
  const placeOf = (sport: T) => CATEGORIES.findIndex(({ key }) => key === configOf(sport).category || key === 'other')
  const groups = CATEGORIES.map(({ key, label }, i) => ({
    label: key === 'other' ? '其他运动' : label.replace('(', '（').replace(')', '）'),
    types: types.filter((sport) => placeOf(sport) === i),
  }))
  return groups.filter(({ types }) => types.length)
}

export const isImageIcon = (icon: string) => /^(\/|http)/.test(icon)
export const getDisplayIcon = (icon = '') => (icon.startsWith('tn-icon-') ? OLD_ICONS[icon] : icon) || '🏃'

declare module '../../kinds' {
  interface Requests {
    importSportTypeTemplate: readonly { id: number }[]
  }
  interface Answers {
    listSportTypeTemplate: SportTemplate[]
  }
}
