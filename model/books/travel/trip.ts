import { daysBetween } from '../../day'
import { fixed } from '../../decimal'
import {
  type RecordOf,
  belongsTo,
  code,
  day,
  flag,
  GREATEST,
  jsonText,
  listed,
  moment,
  money,
  ranged,
  recordKind,
  required,
  text,
  whole,
  worded,
  wordless,
} from '../../fields'
import { groupBy } from '../../group'
import type { Save } from '../../kinds'
import { addUp } from '../../money'
import { is } from '../../shape'

/** The limit for a trip, and for each of its days. */
export const MOST_PICTURES = 6
/** Each day is drawn, so a wrong year must not create thousands of them. */
const MOST_DAYS = 1000
export const MOST_EXTRAS = 50

export const travel = recordKind('travel', {
  name: required(text(50, '行程名称')),
  englishName: text(100, '英文名称'),
  startCity: text(30, '出发地'),
  endCity: text(30, '目的地'),
  peopleNum: ranged(whole('人数'), 1, 9999),
  startTime: required(day('开始时间')),
  endTime: required(day('结束时间')),
  remark: text(2000, '行程备注'),
  images: listed(wordless(text(2000, '行程图片'))),
  budget: money('预算'),
})

/** The codes start at 1. */
export const TRAVEL_WAYS = ['高铁', '飞机', '骑行', '步行', '出租车', '地铁', '公交', '自驾']
export const FLIGHT = 2

export const TRANSPORT = 1
export const SIGHT = 2
export const FOOD = 3
export const LODGING = 4
/** This entry only stores the pictures of a day without any other entry. It is never shown. */
export const HOLDER = 6

export const extras = is.list(is.object({ name: is.text(30), price: is.number(-GREATEST, GREATEST) }), MOST_EXTRAS)

/** An entry in the plan of a day. */
export const travelDetail = recordKind(
  'travelDetail',
  {
    travelId: required(belongsTo('travel', '行程')),
    type: code([TRANSPORT, SIGHT, FOOD, LODGING, HOLDER], '类型'),
    day: required(day()),
    startTime: required(moment('开始时间')),
    endTime: required(moment('结束时间')),
    price: money('基础价格'),
    otherItem: jsonText(extras, '附加项'),
    images: listed(wordless(text(2000, '当日图片'))),
    remark: text(500, '备注'),
    travelWay: worded(code([1, 2, 3, 4, 5, 6, 7, 8], '出行方式'), ['', ...TRAVEL_WAYS]),
    startAddress: text(50, '出发地'),
    endAddress: text(50, '目的地'),
    duration: text(20, '时长'),
    name: text(50, '名称'),
    location: text(100, '位置'),
  },
  { together: [['day', 'startTime', 'endTime']] },
)

export const travelItem = recordKind('travelItem', {
  travelId: required(belongsTo('travel', '行程')),
  type: code([1, 2, 3, 4, 5, 6], '分类'),
  name: text(30, '物品名称'),
  status: flag('已带'),
  images: wordless(text(2000, '图片')),
  remark: text(200, '备注'),
})

export const PACKING = ['证件', '衣服', '化妆品', '洗漱用品', '电子设备', '其他'].map((name, i) => ({ type: i + 1, name }))

export interface Trip extends RecordOf<typeof travel> {
  /** What its entries cost. */
  totalBudget: number
}
export type Entry = RecordOf<typeof travelDetail>
export type PackingRow = RecordOf<typeof travelItem>
export type Span = Pick<Trip, 'startTime' | 'endTime'>

export const lengthOf = ({ startTime, endTime }: Span) => daysBetween(startTime, endTime) + 1

export function spanComplaint(span: Span) {
  if (!span.startTime || !span.endTime) return '请选择行程时间'
  if (span.startTime > span.endTime) return '开始时间不能晚于结束时间'
  return lengthOf(span) > MOST_DAYS && `行程最长${MOST_DAYS}天`
}

/** A trip belongs to the year in which it starts. */
export function countByYear(travels: Trip[]) {
  const costOf = (trips: Trip[]) => addUp(trips.map(({ totalBudget }) => totalBudget))
  const years = [...groupBy(travels, ({ startTime }) => startTime.slice(0, 4))]
  return {
    travels,
    travelsTotalAmount: costOf(travels),
    amountList: Object.fromEntries(years.map(([year, trips]) => [year, costOf(trips)])),
    numList: Object.fromEntries(years.map(([year, trips]) => [year, trips.length])),
  }
}

/** The year with the most trips. If there are several, the earliest of them. */
export const busiestYear = (counts: Record<string, number>) => Object.keys(counts).sort((a, b) => counts[b]! - counts[a]! || +a - +b)[0]

/** "7500", "1.2w" */
export const formatMoney = (value: number) => (value < 10_000 ? fixed(value, 0) : `${fixed(value / 10_000, 1)}w`)

declare module '../../kinds' {
  interface Views {
    travel: Trip
  }
  interface Requests {
    /**
     * `droppedDay` removes that day with its entries, and moves the later ones forward. `droppedIds` are the entries that the
     * user has seen there.
     */
    updateTravel: Save<'travel'> & { droppedDay?: string; droppedIds?: number[] }
    updateTravelDay: { travelId: Id; day: string }
  }
  interface Answers {
    detailsTravel: { travel: Trip; travelDetails: Entry[]; travelItems: PackingRow[] }
    listTravelCountByYear: ReturnType<typeof countByYear>
  }
}
