import type { Sleep } from '@model/books/sleep/sleep'
import { clock } from '@/shell/clock'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'

const sleepSnapshot = (records: readonly Sleep[], _user: WidgetUser) => ({
  date: clock.today(),
  records: records.map(({ id, time, startTime, endTime, duration, score, remark }) => ({
    id,
    time,
    startTime,
    endTime,
    duration: duration ?? 0,
    score: score ?? 3,
    remark,
  })),
})

export const sleepWidget = widgetFeed('SleepWidget', 'syncSleepData', sleepSnapshot, { userOf: (_, user) => user })
