import { commaList } from '../../commaList'
import {
  type RecordOf,
  belongsTo,
  code,
  day,
  flag,
  listed,
  longText,
  recordKind,
  required,
  silencing,
  text,
  versions,
  worded,
  wordless,
} from '../../fields'

/** The pictures that come with the app; a new day has the first. */
export const BACKGROUNDS = Array.from({ length: 8 }, (_, i) => `../../static/bgday/${i + 1}.jpg`)

export const CALENDARS = ['公历', '农历'] as const
export const EVENT_REPEATS = ['不重复提醒', '每周重复提醒', '每月重复提醒', '每年重复提醒'] as const

/** The years in which a day may lie. */
export const FIRST_YEAR = 1900
export const LAST_YEAR = 2100

/** What a change doesn't touch on the days before it. */
const rule = {
  /** Of a lunar day its lunar numbers: "1990-02-30" is one, so this is no `day`. */
  time: required(text(10, '日期'), '请选择日期'),
  /** 0 solar, 1 lunar. */
  type: flag('历法', CALENDARS),
  /** The lunar month is its year's leap month. */
  countdown: flag('闰月', ['否', '是']),
  /** Repeats never, weekly, monthly or yearly. */
  remark: worded(code([0, 1, 2, 3], '重复提醒'), EVENT_REPEATS),
  /** 1 archived. */
  status: silencing(flag('状态')),
}
const DATE = ['time', 'type', 'countdown'] as const

/** A day that the user counts towards or from. */
export const event = recordKind(
  'event',
  {
    ...rule,
    versions: versions(rule, DATE),
    eventName: required(text(15, '事件名称'), '请输入事件名称'),
    background: wordless(text(300, '背景图片')),
    /** An event that an older version wrote into an Android calendar. */
    eventIds: text(200, '日历事件'),
  },
  { together: [DATE] },
)
export type MemorialDay = RecordOf<typeof event>
/** Which day it is. */
export type EventDate = Pick<MemorialDay, (typeof DATE)[number]>

export interface Count {
  /** To the next occurrence, or since the day where there is none. */
  days: number
  /** The next occurrence, in the day's own calendar. */
  nextTime: string | null
  /** The solar day that is counted to or from. */
  solarTime: string
  /** That day in the other calendar, in words. */
  date: string
}
export type CountedDay = MemorialDay & Count

export const showtimeOf = ({ nextTime, time }: Pick<CountedDay, 'nextTime' | 'time'>) => nextTime || time

/** "2026-08-15 [农历]" */
export const withCalendar = (time: string, type: number) => (type ? `${time} [农历]` : time)

/** An entry in a memorial day's diary. */
export const eventRecord = recordKind('eventRecord', {
  eventId: required(belongsTo('event', '纪念日')),
  content: longText('记录内容'),
  time: required(day('记录日期'), '请选择日期'),
  /** Paths, joined by ",". */
  imgs: listed(wordless(text(2000, '照片'))),
})
export type EventRecord = RecordOf<typeof eventRecord>

export const photosOf = ({ imgs }: Pick<EventRecord, 'imgs'>) => commaList(imgs)

declare module '../../kinds' {
  interface Requests {
    listEvent: ListRequest<'event'> & { id?: Id }
  }
  interface Views {
    event: CountedDay
  }
}
