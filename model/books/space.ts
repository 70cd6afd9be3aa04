import { addDays, daysBetween, isDay } from '../day'
import { type RecordOf, belongsTo, choice, code, day, flag, money, ranged, recordKind, required, text, whole, wordless } from '../fields'
import type { Id } from '../kinds'

export const MOST_STOCK = 999_999
const MOST_SHELF_DAYS = 99_999
export const ARCHIVED = -1
/** Goods with fewer days left are about to expire. */
export const NEAR_DAYS = 30

/** Something that is stored at home. Its space and its tag are rows of the user's lists "space" and "goodsType". */
export const goods = recordKind(
  'goods',
  {
    name: required(text(50, '名称'), '请输入名称'),
    spaceId: choice('type', '存放空间'),
    type: choice('type', '物品标签'),
    num: required(ranged(whole('数量'), 0, MOST_STOCK), '请输入有效数量'),
    price: ranged(money('价格'), 0),
    produceTime: day('生产日期'),
    expireTime: day('到期日期'),
    qualityTime: ranged(whole('保质期'), 0, MOST_SHELF_DAYS),
    /** Whether the user has entered the expiry date. It then isn't calculated from the other two fields. */
    isExpiryGiven: wordless(flag('到期日期')),
    images: wordless(text(300, '图片')),
    location: text(100, '位置'),
    remark: text(200, '备注'),
    status: code([0, ARCHIVED], '状态'),
  },
  { together: [['produceTime', 'expireTime', 'qualityTime', 'isExpiryGiven']] },
)

/** A change of the stock. It is positive if something came in, and negative if something was taken out. */
export const goodsLog = recordKind('goodsLog', {
  goodsId: required(belongsTo('goods', '物品')),
  num: required(ranged(whole('数量'), -MOST_STOCK, MOST_STOCK), '请输入有效数量'),
  remark: text(200, '备注'),
})

/** A room on a floor, where floors start at 0. It has nothing to do with the spaces in which goods are stored. */
export const space = recordKind('space', {
  name: text(20, '空间名称'),
  level: ranged(whole('楼层', 0), 0, 199),
  remark: text(200, '备注'),
})

export interface Goods extends RecordOf<typeof goods> {
  /** The days until it expires. 0 on the last day, negative after it, null if it doesn't expire. */
  days: number | null
  typeName: string
  spaceName: string
}
export interface GoodsLog extends RecordOf<typeof goodsLog> {
  goods: Pick<Goods, 'name' | 'images' | 'num'>
  goodsName: string
}

/** The codes of the list's filters. Goods that are about to expire are still good, too. */
export const FILTER = { all: 0, near: 1, expired: 2, good: 3, used: 9 } as const
export interface GoodsPage {
  rows: Goods[]
  /** The numbers for the space and the search, whatever filter is set. */
  counts: { near: number; expired: number; used: number }
}
export interface GoodsQuery {
  userId?: Id
  status?: number | ''
  name?: string
  spaceId?: number
}

type Stocked = Pick<Goods, 'num' | 'days'>

export function getStatusClass({ num, days }: Stocked) {
  if (num <= 0) return 'used'
  if (days === null || days >= NEAR_DAYS) return 'normal'
  return days < 0 ? 'expired' : 'warning'
}

export function getStatusText({ num, days }: Stocked): string {
  if (num <= 0) return '已消耗'
  if (days === null) return '正常'
  if (!days) return '今天过期'
  return days < 0 ? `已过期 ${-days} 天` : `${days} 天后过期`
}

/** The older list only considers the days, and warns later. */
export function olderExpiry(days: number): { text: string; colour?: string } {
  if (days < 0) return { text: `已过期${-days}天`, colour: 'danger' }
  return { text: days ? `${days}天后过期` : '今天过期', colour: days < 10 ? '#FF9F14' : undefined }
}

interface Dates {
  produceTime: string
  expireTime: string
  /** As the user has typed it. */
  qualityTime: string
}

export function syncExpireByShelfLife(dates: Dates) {
  const days = Number.parseInt(dates.qualityTime)
  if (isDay(dates.produceTime) && days > 0) dates.expireTime = addDays(dates.produceTime, days)
}

export function syncShelfLifeByExpire(dates: Dates) {
  if (!isDay(dates.produceTime) || !isDay(dates.expireTime)) return
  const days = daysBetween(dates.produceTime, dates.expireTime)
  dates.qualityTime = days > 0 ? String(days) : ''
}

/**
 * When the user enters one of the dates, the others follow. An expiry date that was entered by hand stays, whatever the day of
 * production is. If the shelf life is removed, what followed from it goes, and the `given` expiry date comes back.
 */
export function enterDate(
  dates: Dates & { isExpiryGiven: 0 | 1 },
  field: 'produceTime' | 'expireTime' | 'qualityTime',
  value: string,
  given = '',
) {
  dates[field] = value
  if (field === 'expireTime') dates.isExpiryGiven = value ? 1 : 0
  if (field === 'qualityTime' && isDay(dates.produceTime)) {
    dates.isExpiryGiven = !value && given ? 1 : 0
    if (!value) return void (dates.expireTime = given)
  }
  if (field === 'expireTime' || dates.isExpiryGiven) syncShelfLifeByExpire(dates)
  else syncExpireByShelfLife(dates)
}

const LEVELS = { expired: 0, warning: 1, lowStock: 2, used: 3, normal: 4 }

function widgetEntry(item: Goods) {
  const { id, name, typeName, num, days, expireTime, images } = item
  const state = getStatusClass(item)
  const statusType = state === 'normal' && num <= 1 ? 'lowStock' : state
  const texts: Partial<Record<keyof typeof LEVELS, string>> = { lowStock: '低库存', normal: '正常' }
  const statusText = texts[statusType] ?? getStatusText(item)
  return { id, name, typeName, num, days: days ?? 9999, expireTime, images, statusType, statusText, level: LEVELS[statusType] }
}

/** What the home-screen widget shows: the numbers, and the twelve most urgent goods. */
export function spaceSnapshot(items: readonly Goods[], date: string) {
  const entries = items.map(widgetEntry)
  const count = (type: keyof typeof LEVELS) => entries.filter(({ statusType }) => statusType === type).length
  const pending = entries.filter(({ level }) => level <= LEVELS.lowStock).toSorted((a, b) => a.level - b.level || a.days - b.days)
  return {
    date,
    total: items.length,
    warning: count('warning'),
    expired: count('expired'),
    lowStock: count('lowStock'),
    pendingItems: pending.slice(0, 12),
  }
}

declare module '../kinds' {
  interface Views {
    goods: Goods
    goodsLog: GoodsLog
  }
  interface Requests {
    listGoodsList: GoodsQuery
    listGoodsListPage: GoodsQuery & { orderType?: number; pageNum: number; pageSize: number }
    appChangeStatusGoods: { id: Id; status: 0 | typeof ARCHIVED }
  }
  interface Answers {
    listGoodsListPage: GoodsPage
    listGoodsArchive: Goods[]
  }
}
