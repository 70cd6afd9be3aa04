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

/** The pictures that come with the app. A new memorial day gets the first one. */
export const BACKGROUNDS = Array.from({ length: 8 }, (_, i) => `../../static/bgday/${i + 1}.jpg`)

export const CALENDARS = ['公历', '农历'] as const
export const EVENT_REPEATS = ['不重复提醒', '每周重复提醒', '每月重复提醒', '每年重复提醒'] as const

/** The earliest and the latest year of a memorial day. */
export const FIRST_YEAR = 1900
export const LAST_YEAR = 2100

/** Changing these fields doesn't affect the days before it. */
const rule = {
  /** For a lunar date these are the lunar numbers, such as "1990-02-30". So it can't be a `day`. */
  time: required(text(10, '日期'), '请选择日期'),
  /** 0 is a solar date, 1 a lunar one. */
  type: flag('历法', CALENDARS),
  /** The month is the leap month of its lunar year. */
  countdown: flag('闰月', ['否', '是']),
  /** How often it repeats: never, weekly, monthly or yearly. */
  remark: worded(code([0, 1, 2, 3], '重复提醒'), EVENT_REPEATS),
  /** 1 means that it is archived. */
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
    /** The id of an event that an older version wrote into an Android calendar. */
    eventIds: text(200, '日历事件'),
  },
  { together: [DATE] },
)
export type MemorialDay = RecordOf<typeof event>
export type EventDate = Pick<MemorialDay, (typeof DATE)[number]>

export interface Count {
  /** The days until the next occurrence. If there is none, the days since the last one. */
  days: number
  /** The date of the next occurrence, in its own calendar. */
  nextTime: string | null
  /** The solar date that the days are counted to or from. */
  solarTime: string
  /** The same date in the other calendar, as text. */
  date: string
}
export type CountedDay = MemorialDay & Count

export const showtimeOf = ({ nextTime, time }: Pick<CountedDay, 'nextTime' | 'time'>) => nextTime || time

/** "2026-08-15 [农历]" */
export const withCalendar = (time: string, type: number) => (type ? `${time} [农历]` : time)

/** An entry in the diary of a memorial day. */
export const eventRecord = recordKind('eventRecord', {
  eventId: required(belongsTo('event', '纪念日')),
  content: longText('记录内容'),
  time: required(day('记录日期'), '请选择日期'),
  /** The paths are joined by commas. */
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
