import { isDay, isMonth } from '../model/day'
import { twoDigits } from '../model/decimal'
import type { Stored } from '../model/fields'
import { type Period, type PeriodType, periodAround } from '../model/period'
import { Refusal } from '../model/refusal'
import { type Sql, join, name, sql } from './store'

/*
 * Conditions on a column of days or moments. Each is a range, so the kind's `indexes: [['time']]` serves it.
 *
 *   filters: { time: onDay('time'), queryMonth: inMonth('time') }
 *   kind.rows(call, during('time', readPeriod(call.input.queryType, call.input.queryTime || call.today)))
 */

/** From the first day's beginning to the last one's end: "~" sorts behind every time of day. */
export const during = (column: string, { from, to }: { from: string; to: string }): Sql =>
  sql`${name(column)} BETWEEN ${from} AND ${`${to}~`}`

/** What the version in force on a row's day says: an expression over its `time`. */
export function inForce<V extends { from: string }>(versions: readonly V[], said: (version: V) => Stored): Sql {
  const cases = versions.map((version, i) => sql`WHEN "time" >= ${i ? version.from : ''} THEN ${said(version)}`)
  return sql`CASE ${join(cases.reverse(), ' ')} END`
}

/** The day of a request's day or moment. */
export function readDay(value: unknown): string {
  const day = String(value).slice(0, 10)
  if (!isDay(day)) throw new Refusal('日期格式不正确')
  return day
}

/** The period (0 day, 1 week, 2 month, 3 year) around a request's moment, day, month ("2026-03") or year (2026). */
export function readPeriod(queryType: unknown, time: unknown): Period {
  const type = Number(queryType)
  if (![0, 1, 2, 3].includes(type)) throw new Refusal('统计周期不正确')
  const text = String(time)
  return periodAround(type as PeriodType, readDay(text.length === 4 ? `${text}-01-01` : isMonth(text) ? `${text}-01` : text))
}

export const onDay = (column: string) => (day: unknown) => during(column, periodAround(0, readDay(day)))

/** Takes a month, or any day of it. */
export const inMonth = (column: string) => (month: unknown) => {
  if (!isMonth(String(month).slice(0, 7))) throw new Refusal('月份格式不正确')
  return during(column, readPeriod(2, month))
}

export const inYear = (column: string) => (year: unknown) => during(column, readPeriod(3, year))

/** The filters of a request that names year and month apart: "2026" and "03". */
export const byYearAndMonth = (column: string) => ({
  queryYear: inYear(column),
  queryMonth: (month: string) => sql`substr(${name(column)}, 6, 2) = ${twoDigits(month)}`,
})
