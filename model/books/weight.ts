import { addDays } from '../day'
import { fixed, round } from '../decimal'
import { type RecordOf, belongsTo, day, decimal, fitting, flag, ranged, recordKind, required, text, worded } from '../fields'

/** A member of the family. The target is in the member's own unit, which `remark` stores: 0 is kg, 1 is jin. */
export const height = recordKind(
  'height',
  {
    name: text(50, '姓名'),
    height: ranged(decimal('身高'), 0, 300),
    targetWeight: ranged(decimal('目标体重'), 0),
    remark: flag('体重单位', ['kg', '斤']),
    checked: flag('当前成员'),
  },
  { together: [['targetWeight', 'remark']] },
)

export type Unit = 'kg' | 'jin'
export const isUnit = (code: unknown): code is Unit => code === 'kg' || code === 'jin'

const value = ranged(decimal('体重'), 0, 1000)
const unit = worded(fitting(text(10, '体重单位', 'kg'), isUnit), (unit) => (unit === 'jin' ? '斤' : 'kg'))

/** A member's weight on one day, in the morning and in the evening. Each value has the unit in which it was typed. */
export const weight = recordKind(
  'weight',
  {
    personId: required(belongsTo('height', '成员')),
    time: required(day()),
    weight: value,
    unit,
    weight1: value,
    unit1: unit,
  },
  {
    together: [
      ['weight', 'unit'],
      ['weight1', 'unit1'],
    ],
  },
)

export type Member = RecordOf<typeof height>
export type DayValues = Pick<RecordOf<typeof weight>, 'time' | 'weight' | 'weight1'>
export type Weighing = DayValues & Pick<RecordOf<typeof weight>, 'id' | 'revision'>
export type WeightField = 'weight' | 'weight1'
export const UNIT_FIELDS = { weight: 'unit', weight1: 'unit1' } as const

export const DEFAULT_MEMBER = { name: '默认用户', targetWeight: 70, height: 180, remark: 0, checked: 1 } as const

export const currentMember = (members: readonly Member[]) => members.find(({ checked }) => checked) ?? members[0]
export const nameOf = ({ name }: Pick<Member, 'name'>) => name || '我'
export const unitOf = ({ remark }: { remark: number }): Unit => (remark ? 'jin' : 'kg')
export const unitLabel = (unit: Unit) => (unit === 'kg' ? 'kg' : '斤')
export function convert(value: number, from: Unit, to: Unit) {
  if (from === to) return value
  return to === 'jin' ? value * 2 : value / 2
}

/** What is wrong with a value from the keypad. False if it is fine. */
export function complaintAbout(typed: string, isHeight: boolean) {
  if (!/^\d+(\.\d{1,2})?$/.test(typed)) return '请输入有效数字'
  const most = isHeight ? 300 : 1000
  if (+typed > 0 && +typed <= most) return false
  return isHeight ? '请输入有效身高' : '请输入有效体重'
}

/* The body mass index. */

export const BMI_BANDS = [
  { below: 18.5, range: '< 18.5', text: '过轻', colour: '#c4a574' },
  { below: 24, range: '18.5 - 23.9', text: '正常', colour: '#7a9e7e' },
  { below: 28, range: '24.0 - 27.9', text: '超重', colour: '#c4a574' },
  { below: Infinity, range: '≥ 28', text: '肥胖', colour: '#c47474' },
] as const

/**
 * The index for a weight in the member's unit. Undefined without a weight or a height. The band follows from the rounded figure
 * that is shown.
 */
export function bmiOf(value: number, member: Pick<Member, 'height' | 'remark'>) {
  if (!value || !member.height) return undefined
  const bmi = round(convert(value, unitOf(member), 'kg') / (member.height / 100) ** 2, 1)
  return { text: fixed(bmi, 1), band: BMI_BANDS.find(({ below }) => bmi < below)! }
}

/* Days. */

/** A day as the screens show it. The values have one decimal, and 0 means that there is none. */
export interface DayEntry extends Weighing {
  weight: number
  weight1: number
  /** The value for the day: the one from the morning, or else from the evening. */
  primary: number
}

/** The oldest comes first. A member has one record a day. */
export const dayEntries = <D extends DayValues>(days: readonly D[]) =>
  days
    .map((day) => {
      const [weight, weight1] = [round(day.weight ?? 0, 1), round(day.weight1 ?? 0, 1)]
      return { ...day, weight, weight1, primary: weight || weight1 }
    })
    .sort((a, b) => (a.time < b.time ? -1 : 1))

const changeBetween = (earlier?: DayEntry, later?: DayEntry) =>
  earlier?.primary && later?.primary ? round(later.primary - earlier.primary, 1) : undefined

/** Each entry with the change since the entry before it. */
export const withChanges = (entries: readonly DayEntry[]) =>
  entries.map((entry, i) => ({ ...entry, change: changeBetween(entries[i - 1], entry) }))

/** The lowest and the highest value of all mornings and evenings, and the change from the first day to the last. */
export function statisticsOf(entries: readonly DayEntry[]) {
  const values = entries.flatMap(({ weight, weight1 }) => [weight, weight1]).filter(Boolean)
  if (!values.length) return undefined
  return {
    min: values.reduce((a, b) => Math.min(a, b)),
    max: values.reduce((a, b) => Math.max(a, b)),
    change: entries.length > 1 ? changeBetween(entries[0], entries.at(-1)) : undefined,
  }
}

/** "+0.4", "+0.0", "-1.2". */
export const signed = (change: number) => `${change < 0 ? '' : '+'}${fixed(change, 1)}`

/* The trend. */

export const TREND_RANGES = {
  '7d': { text: '7天', days: 7, queryType: 1007 },
  '30d': { text: '30天', days: 30, queryType: 1030 },
  halfYear: { text: '半年', days: 183, queryType: 2006 },
  year: { text: '一年', days: 365, queryType: 2012 },
  all: { text: '全部', days: undefined, queryType: undefined },
} as const
export type TrendRange = keyof typeof TREND_RANGES

/** The days with a value, from the start of the range on. */
export function filterTrendByRange(entries: readonly DayEntry[], range: TrendRange, today: string) {
  const { days } = TREND_RANGES[range]
  const first = days ? addDays(today, 1 - days) : ''
  return entries.filter(({ time, primary }) => primary && time >= first)
}

const MOST_POINTS = 64

/** Picks points at equal distances, including the first and the last. */
export const sampleTrendList = <T>(points: readonly T[]): readonly T[] =>
  points.length <= MOST_POINTS
    ? points
    : Array.from({ length: MOST_POINTS }, (_, i) => points[Math.round(((points.length - 1) * i) / (MOST_POINTS - 1))]!)

/** The ends of an axis that has room for the values and the target, and doesn't exaggerate small changes. */
export function trendAxis({ min, max }: { min: number; max: number }, target: number | null) {
  const [low, high] = [Math.min(min, target || min), Math.max(max, target || max)]
  const middle = round((low + high) / 2, 3)
  return round(high - low, 2) < 5
    ? { min: Math.floor(middle - 3), max: Math.ceil(middle + 3) }
    : { min: Math.floor(low - 1), max: Math.ceil(high + 1) }
}

declare module '../kinds' {
  interface Requests {
    listWeight: ListRequest<'weight'> & { queryYear?: string; queryMonth?: string; queryType?: Id }
    setHeightDefault: { id: number; userId?: number }
    /** Without `personId`, returns the days of the current member. */
    listWeightList: { queryType: 1 | 2; reviewTime: string; unit: Unit; personId?: number; userId?: number }
  }
  interface Answers {
    listWeightList: DayValues[]
  }
}
