import type { DaySchedule } from '@model/books/tarbar/schedule'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'

type Item = Pick<DaySchedule, 'id' | 'name' | 'startTime' | 'endTime' | 'duration' | 'color'> & { scheduleLog?: DaySchedule['scheduleLog'] }

/** The schedules of a day as the timeline widget shows them. */
export const timelineSnapshot = (schedules: Partial<Item>[], date: string, user: WidgetUser) => ({
  date,
  items: schedules.map(({ id, name, startTime, endTime, duration, color, scheduleLog }) => ({
    id,
    name: name || '',
    startTime: startTime?.slice(0, 5) ?? '',
    endTime: endTime?.slice(0, 5) ?? '',
    duration: duration || 0,
    color: color || '#9BB59D',
    isCompleted: Number(scheduleLog?.status) === 1,
    scheduleLogId: scheduleLog?.id ?? null,
    userId: user.id,
    scheduleDate: date,
  })),
})

export const timelineWidget = widgetFeed('TimelineWidget', 'syncData', timelineSnapshot, {
  userOf: (_schedules, _date, user) => user,
  plainId: true,
})
