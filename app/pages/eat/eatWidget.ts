import type { Meal } from '@model/books/eat/meals'
import { type WidgetUser, widgetFeed } from '@/utils/widgetFeed'

/** What the home-screen widget shows: today's meals. */
const eatSnapshot = (meals: readonly Meal[], today: string, _user: WidgetUser) => ({
  date: today,
  records: meals.map(({ id, type, time, createTime, content, canteenName, heat, remark }) => ({
    id,
    type,
    time: time || createTime,
    content,
    canteenName,
    heat: heat ?? 0,
    remark,
  })),
})

export const eatWidget = widgetFeed('EatWidget', 'syncEatData', eatSnapshot, { userOf: (_meals, _today, user) => user })
