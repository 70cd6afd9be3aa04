import { type CountedDay, type EventDate, showtimeOf, withCalendar } from '@model/books/countdownDay/event'
import { weekText } from '@model/dayText'
import { getCountDownDayChar } from '@/common/mytime'

/** Such as "生日还有" or "搬家已经". On the day itself it is only the name. */
export const titleOf = ({ eventName, days, nextTime }: CountedDay) => eventName + getCountDownDayChar(days, nextTime)

export const countText = ({ days }: Pick<CountedDay, 'days'>) => (days ? String(days) : '今')

/** "2026/08/15 [农历]" */
export const dateText = (day: CountedDay) => withCalendar(showtimeOf(day).replaceAll('-', '/'), day.type)

/** The date as the user has chosen it: "2023-02-01 [农历] 闰月". */
export const ownDateText = ({ time, type, countdown }: EventDate) => withCalendar(time, type) + (countdown ? ' 闰月' : '')

/** The weekday of the date, also for a lunar one. */
export const geCountDownDaytWeek = ({ solarTime }: CountedDay) => weekText(solarTime)

/** The day's row in a list. */
export const cardOf = (day: CountedDay) =>
  ({ title: day.eventName, line: dateText(day), picture: day.background, glyph: 'heart-fill', cover: true }) as const
