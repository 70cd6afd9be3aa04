import { isDay, isMonth } from '../model/day'
import { twoDigits } from '../model/decimal'
import type { Stored } from '../model/fields'
import { type Period, type PeriodType, periodAround } from '../model/period'
import { Refusal } from '../model/refusal'
import { type Sql, join, name, sql } from './store'

/*
 * Conditions for a column of days or moments. Each one is a range, so that it can use the index `indexes: [['time']]`.
 *
 *  filters: { time: onDay('time'), queryMonth: inMonth('time') }
 *  kind.rows(call, during('time', readPeriod(call.input.queryType, call.input.queryTime || call.today)))
 */

/** From the start of the first day to the end of the last one. "~" comes after every time of day. */
export const during = (column: string, { from, to }: { from: string; to: string }): Sql =>
  sql`${name(column)} BETWEEN ${from} AND ${`${to}~`}`

/** An SQL expression for a value that depends on the version of a rule on the row's day. It reads the column `time`. */
export function inForce<V extends { from: string }>(versions: readonly V[], said: (version: V) => Stored): Sql {
  const cases = versions.map((version, i) => sql`WHEN "time" >= ${i ? version.from : ''} THEN ${said(version)}`)
  return sql`CASE ${join(cases.reverse(), ' ')} END`
}

/** The day of the given day or moment. */
export function readDay(value: unknown): string {
  const day = String(value).slice(0, 10)
  if (!isDay(day)) throw new Refusal('日期格式不正确')
  return day
}

/**
 * The period around a time. `queryType` 0 is the day, 1 the week, 2 the month, 3 the year. The time may be a moment, a day, a
 * month ("2026-03") or a year (2026).
 */
export function readPeriod(queryType: unknown, time: unknown): Period {
  const type = Number(queryType)
  if (![0, 1, 2, 3].includes(type)) throw new Refusal('统计周期不正确')
  const text = String(time)
  return periodAround(type as PeriodType, readDay(text.length === 4 ? `${text}-01-01` : isMonth(text) ? `${text}-01` : text))
}

export const onDay = (column: string) => (day: unknown) => during(column, periodAround(0, readDay(day)))

/** Takes a month, or any day in it. */
export const inMonth = (column: string) => (month: unknown) => {
  if (!isMonth(String(month).slice(0, 7))) throw new Refusal('月份格式不正确')
  return during(column, readPeriod(2, month))
}

export const inYear = (column: string) => (year: unknown) => during(column, readPeriod(3, year))

/** The filters for requests with a separate year and month: "2026" and "03". */
export const byYearAndMonth = (column: string) => ({
  queryYear: inYear(column),
  queryMonth: (month: string) => sql`substr(${name(column)}, 6, 2) = ${twoDigits(month)}`,
})
