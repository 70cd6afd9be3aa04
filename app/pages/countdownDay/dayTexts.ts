import { type CountedDay, showtimeOf, withCalendar } from '@model/books/countdownDay/event'
import { getCountDownDayChar } from '@/common/mytime'

/** "生日还有", "搬家已经"; on the day itself the name alone. */
export const titleOf = ({ eventName, days, nextTime }: CountedDay) => eventName + getCountDownDayChar(days, nextTime)

export const countText = ({ days }: Pick<CountedDay, 'days'>) => (days ? String(days) : '今')

/** "2026/08/15 [农历]" */
export const dateText = (day: CountedDay) => withCalendar(showtimeOf(day).replaceAll('-', '/'), day.type)

/** Its row in a list. */
export const cardOf = (day: CountedDay) =>
  ({ title: day.eventName, line: dateText(day), picture: day.background, glyph: 'heart-fill', cover: true }) as const
