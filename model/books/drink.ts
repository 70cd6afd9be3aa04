import { isClock } from '../day'
import { average, round, sum } from '../decimal'
import { formKind } from '../editable'
import { type RecordOf, choice, day, decimal, ranged, recordKind, required, text, worded } from '../fields'
import { groupByDay } from '../group'
import { is, readJson } from '../shape'
import { type } from '../type'

const MOST_ML = 99_999
export const USUAL_TARGET = 2000

/** How many millilitres of one sort of drink the user had on a day. */
export const drinkLog = recordKind('drinkLog', {
  type: choice('type', '饮品类型'),
  capacity: required(ranged(decimal('饮水量'), 0, MOST_ML)),
  time: required(day()),
  remark: text(200, '备注'),
})
export type DrinkLog = RecordOf<typeof drinkLog> & { typeName: string | null; typeIcon: string | null }

/** The daily target. Each account has one row, and 0 means no target. `warnTime` is the JSON text of the reminders. */
export const drinkTarget = recordKind('drinkTarget', {
  capacity: ranged(decimal('喝水目标'), 0, MOST_ML),
  warnTime: text(20_000, '提醒时间'),
})

export type DayTotal = Pick<DrinkLog, 'time' | 'capacity'>

export const totalOf = (drinks: readonly DayTotal[]) => sum(drinks.map(({ capacity }) => capacity))

/** Figures for single drinks, or for the totals of days. Only days with a drink are included. */
export function drinkFigures(drinks: readonly DayTotal[]) {
  const totals = [...groupByDay(drinks).values()].map(totalOf)
  return { days: totals.length, total: sum(totals), average: average(totals), most: totals.reduce((a, b) => Math.max(a, b), 0) }
}

/** The percentage of the target. It is rounded down, so that it never shows 100 too early, and it may be above 100. */
export const percentDrunk = (drunk: number, target: number) => Math.floor(round((100 * drunk) / target, 8))

/** The level of the water in the cup one frame later. It rises fast at first, and slowly near the goal. */
export function nextLevel(level: number, goal: number): number {
  const gap = goal - level
  return Math.abs(gap) < 1 ? goal : level + Math.sign(gap) * Math.ceil(Math.abs(gap) / 20)
}

/** The percentage of water in a sort of drink. It is stored in the `remark`. */
export const waterContent = (remark: string) => (/^[1-9]\d?$/.test(remark) ? Number(remark) : 100)
export const drinkClass = formKind(type, { remark: worded(text(3, '含水量'), (remark) => `${waterContent(String(remark))}%`) })

export interface DrinkReminder {
  /** "08:00". */
  time: string
  /** The id of its event in the phone's calendar. "" if it has none. */
  eventId: string
}

/** The valid times of a stored list, each only once. Older lists only have times, or call the id `eventIds`. */
export function parseWarnTime(warnTime = ''): DrinkReminder[] {
  const reminders = new Map<string, DrinkReminder>()
  for (const entry of readJson(is.list(is.either(is.text(), is.object({}), is.oneOf(null))), warnTime) ?? []) {
    const given: Record<string, unknown> = typeof entry === 'string' ? { time: entry } : { ...entry }
    const time = String(given.time).slice(0, 5)
    if (isClock(time) && !reminders.has(time)) reminders.set(time, { time, eventId: String(given.eventId ?? given.eventIds ?? '') })
  }
  return [...reminders.values()]
}

export const serializeWarnTime = (reminders: readonly DrinkReminder[]) =>
  JSON.stringify(reminders.map(({ time, eventId }) => ({ time, eventId })))

declare module '../kinds' {
  interface Views {
    drinkLog: DrinkLog
  }
  interface Requests {
    listDrinkLog: ListRequest<'drinkLog'> & { queryMonth?: string }
  }
  interface Answers {
    AppCountDrink: DayTotal[]
    listDrinkTarget: { target?: RecordOf<typeof drinkTarget> }
  }
}
