import { type DayHabit, isReached } from '@model/books/habit'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'

/** The habits of a day as the home-screen widget shows them. */
const habitSnapshot = (habits: DayHabit[], date: string, _user: WidgetUser | undefined) => ({
  date,
  items: habits.map(({ id, name, iconUrl, background, remark, type, repeatNum, habitLogs }) => ({
    id,
    name,
    iconUrl,
    background: background || '#9FC59F',
    remark: remark || null,
    type,
    repeatNum,
    currentCount: habitLogs.length,
    isCompleted: isReached({ habitLogs, repeatNum }),
  })),
})

export const habitWidget = widgetFeed('HabitWidget', 'syncHabitData', habitSnapshot, {
  android: 'Habit',
  userOf: (_habits, _date, user) => user,
})
