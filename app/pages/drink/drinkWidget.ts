import { USUAL_TARGET } from '@model/books/drink'
import { clock } from '@/shell/clock'
import { widgetFeed } from '@/utils/widgetFeed'

const drinkSnapshot = (dayCount: number, target: number) => ({
  date: clock.today(),
  dayCount: Math.trunc(dayCount),
  target: Math.trunc(target) || USUAL_TARGET,
})

export const drinkWidget = widgetFeed('DrinkWidget', 'syncDrinkData', drinkSnapshot, { android: 'Drink' })
