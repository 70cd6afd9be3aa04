import { solarOf } from '@model/lunar'
import { getWeek } from './mytime'

/*
 * Apart from the other date texts, so that only the screens of memorial days load the lunar calendar.
 */

/** The week-day name of a memorial day: solar (type 0) or lunar (type 1), `leap` 1 for a leap month. */
export function geCountDownDaytWeek(text: string, type: number | string, leap?: number | string): string {
  if (Number(type) !== 1) return getWeek(text)
  const [year, month, day] = text.split('-').map(Number) as [number, number, number]
  const solar = solarOf(year, month, day, Number(leap) === 1)
  return solar ? getWeek(solar) : ''
}
