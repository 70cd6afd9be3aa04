import { daysBetween } from '../../day'
import {
  type RecordOf,
  belongsTo,
  choice,
  colour,
  flag,
  jsonText,
  moment,
  recordKind,
  required,
  rowWords,
  sign,
  text,
  worded,
} from '../../fields'
import { contentShape, definitionsShape, unitsShape } from './values'

export const THING_COLOUR = '#B8A9C9'
export const THING_ICON = 75
export const THING_CATEGORIES = '804'

/** Something that happens again and again, which the user counts. */
export const thing = recordKind('thing', {
  name: text(50, '名称'),
  type: choice('type', '分类'),
  icon: sign('图标', THING_ICON),
  color: colour('颜色', THING_COLOUR),
  config: { ...worded(jsonText(definitionsShape, '属性配置'), rowWords('name')), empty: '[]' },
  /** 1 means that one tap records it, without the form. */
  remark: flag('快速记录'),
  /** 1 means that it is archived. */
  status: flag('状态'),
})

/** A time when it happened. */
export const thingRecord = recordKind('thingRecord', {
  thingId: required(belongsTo('thing', '事件')),
  time: required(moment('记录时间')),
  note: text(200, '备注'),
  content: jsonText(contentShape, '记录内容'),
  /** The definitions with which the form was filled in. A quick record has none, and can't be edited. */
  remark: jsonText(definitionsShape, '属性配置'),
  /** A quick record has its units instead. */
  units: jsonText(unitsShape, '单位'),
})

export type Thing = RecordOf<typeof thing> & {
  iconUrl: string
  /** The time of its latest record. */
  preTime: string | null
}
export type ThingRecord = RecordOf<typeof thingRecord>
export type ThingCount = Thing & {
  recordsNum: number
  /** The number of records on each day of the period. It is null if there are none. */
  thingRecords: (number | null)[]
}

export const colourOf = (thing?: Pick<Thing, 'color'>) => thing?.color || THING_COLOUR

/** "今天", "3天前". "" if it has never happened. */
export function lastText(time: string | null, today: string): string {
  if (!time) return ''
  const days = daysBetween(time, today)
  if (!days) return '今天'
  return days > 0 ? `${days}天前` : `${-days}天后`
}

export function archivedText(time: string, today: string): string {
  const days = Math.max(0, daysBetween(time, today))
  return `${['今天', '昨天'][days] ?? `${days}天前`}归档`
}

declare module '../../kinds' {
  interface Views {
    thing: Thing
  }
  interface Requests {
    countThing: { userId?: Id; queryType: 1 | 2; queryTime: string; status?: 0 | 1 }
    /** Returns all records, or only those in the month of `queryTime`, or those from `startTime` to `endTime`. */
    listThingRecord: { thingId: Id; queryTime?: string; startTime?: string; endTime?: string }
  }
  interface Answers {
    countThing: ThingCount[]
  }
}
