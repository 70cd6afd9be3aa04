import { addDays, daysBetween, isDay, weekday } from '../../day'
import { dayText } from '../../dayText'
import { twoDigits } from '../../decimal'
import { lunarDayText, lunarMonthText, lunarMonths } from '../../lunar'
import { type Repeat, nextDay, occursOn } from '../../repeat'
import { versionOn } from '../../versions'
import { type Count, type EventDate, FIRST_YEAR, LAST_YEAR, type MemorialDay } from './event'

/*
 * When a memorial day comes. It skips months and years that don't have the day, such as the 31st, 29 February, a leap month, or
 * the 30th of a short lunar month. This needs the tables of the lunar calendar, so lists get the results from the server.
 */

export type EventRule = EventDate & Pick<MemorialDay, 'remark'>

/** Some leap months only come again after more than a century. */
const HORIZON = '2299-12-31'

const yearOf = (day: string) => +day.slice(0, 4)

/** The solar day of a lunar date in another lunar year. Undefined if that year doesn't have the date. */
function inLunarYear(year: number, { time, countdown }: EventDate): string | undefined {
  const [, month, day] = time.split('-').map(Number) as [number, number, number]
  const found = lunarMonths(year).find((one) => one.month === month && one.isLeap === !!countdown)
  return found && day >= 1 && day <= found.days ? addDays(found.first, day - 1) : undefined
}

/** The solar day of a date. Undefined if there is no such day. */
export function solarDayOf(date: EventDate): string | undefined {
  const { time, type } = date
  if (!/^\d{4}-\d\d-\d\d$/.test(time) || yearOf(time) < FIRST_YEAR || yearOf(time) > LAST_YEAR) return undefined
  if (type) return inLunarYear(yearOf(time), date)
  return isDay(time) ? time : undefined
}

/** Turns a solar day into a lunar date. */
export function lunarDateOf(day: string): EventDate {
  const year = yearOf(day) - (day < lunarMonths(yearOf(day))[0]!.first ? 1 : 0)
  const { month, isLeap, first } = lunarMonths(year).findLast(({ first }) => first <= day)!
  return { time: `${year}-${twoDigits(month)}-${twoDigits(daysBetween(first, day) + 1)}`, type: 1, countdown: isLeap ? 1 : 0 }
}

/** "农历八月十五" */
const lunarText = ({ time, countdown }: EventDate) =>
  `农历${lunarMonthText({ month: +time.slice(5, 7), isLeap: !!countdown })}${lunarDayText(+time.slice(8))}`

/** How it repeats in the solar calendar. Weekly and monthly lunar days do that too. Undefined for a yearly lunar day. */
export function repeatOf(rule: EventRule): Repeat | undefined {
  const first = solarDayOf(rule)!
  if (rule.remark === 1) return { each: 'week', days: [weekday(first)] }
  if (rule.remark === 2) return { each: 'month', days: [+first.slice(8)] }
  if (rule.remark === 3) return rule.type ? undefined : { each: 'year', dates: [first.slice(5)] }
  return { each: 'once' }
}

/** The solar days from `from` to `to` on which it comes, in order. It never comes before its own date. */
export function* occurrences(rule: EventRule, from: string, to = HORIZON): Generator<string, undefined> {
  const first = solarDayOf(rule)!
  const start = from > first ? from : first
  const repeat = repeatOf(rule)
  if (!repeat) {
    // The last months of a lunar year are in the next solar year.
    for (let year = yearOf(start) - 1; year <= yearOf(to); year++) {
      const day = inLunarYear(year, rule)
      if (day && day >= start && day <= to) yield day
    }
  } else if (repeat.each === 'once') {
    if (first === start && first <= to) yield first
  } else {
    const nextFrom = (day: string) => nextDay(day, (day) => occursOn(repeat, day, first), to)
    for (let day = nextFrom(start); day; day = nextFrom(addDays(day, 1))) yield day
  }
}

/**
 * The solar days on which the calendar shows it. Each day follows the rule that applied at the time, and archived days are left
 * out. Only an event that doesn't repeat disappears from its old day when it is moved.
 */
export function standingDays({ versions }: Pick<MemorialDay, 'versions'>, from: string, to: string): string[] {
  const now = versions.at(-1)!
  return versions.flatMap((version) => {
    const rule = version.remark || now.remark ? version : now
    return version.status ? [] : [...occurrences(rule, from, to)].filter((day) => versionOn(versions, day) === version)
  })
}

export const nextOccurrence = (rule: EventRule, today: string) => occurrences(rule, today).next().value

export function countOf(rule: EventRule, today: string): Count {
  const next = nextOccurrence(rule, today)
  const solarTime = next ?? solarDayOf(rule)!
  const lunar = lunarDateOf(solarTime)
  const ownTime = rule.type ? lunar.time : solarTime
  return {
    days: Math.abs(daysBetween(today, solarTime)),
    nextTime: next ? ownTime : null,
    solarTime,
    date: rule.type ? `公历${dayText(solarTime, { year: true })}` : lunarText(lunar),
  }
}
