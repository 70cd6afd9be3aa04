import { type CountedDay, showtimeOf } from '@model/books/countdownDay/event'
import { widgetFeed } from '@/utils/widgetFeed'

const snapshot = (list: readonly CountedDay[]) => ({
  items: list.map((day) => {
    const { id, eventName, time, days, type, background, remark } = day
    return { id, eventName, time, showtime: showtimeOf(day), days, type, background, remark: String(remark) }
  }),
})

export const memorialDayWidget = widgetFeed('MemorialDayWidget', 'syncMemorialDayData', snapshot, { android: 'Event' })
