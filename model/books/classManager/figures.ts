import { fixed, sum } from '../../decimal'
import { moneyText } from '../../money'
import { type DayRow, type Hours, REST, type Shift, type ShiftCount, USUAL_COLOUR, isWeekend } from '.'

export function totalsOf(records: readonly Pick<Hours, 'hours' | 'totalPrice'>[]) {
  const [hours, pay] = [sum(records.map(({ hours }) => hours)), sum(records.map(({ totalPrice }) => totalPrice))]
  return { hours, pay, hoursText: fixed(hours, 1), payText: moneyText(pay) }
}
const shareOf = (part: number, all: number) => (all ? Math.round((part / all) * 100) : 0)

const WORK = { text: '班', colour: '#7DA87D' }
const FREE = { text: '假', colour: '#F5A97B' }

/** What is scheduled for the day: rest, or the first letters of the shift's name. Undefined if nothing is. */
function scheduledTag({ type, data, shiftColor }: DayRow, most = Infinity) {
  if (!data) return undefined
  if (data.type === 1) return type === 2 ? FREE : { text: '休', colour: REST.color }
  if (!data.shiftName || data.shiftName === REST.name) return WORK
  return { text: [...data.shiftName].slice(0, most).join(''), colour: shiftColor || USUAL_COLOUR }
}

export const calendarTag = (row: DayRow) => scheduledTag(row) ?? (row.type ? { ...FREE, text: row.typeDes.slice(0, 3) || FREE.text } : WORK)

/** The widget has room for two letters. */
export const widgetTag = (row: DayRow) => scheduledTag(row, 2) ?? [WORK, { ...FREE, text: '休' }, FREE][row.type]!

/** A holiday or a make-up day, which a scheduled shift would otherwise hide. */
export function specialDay({ date, type, typeDes }: DayRow) {
  if (type === 2) return { ...FREE, name: typeDes }
  return type === 0 && isWeekend(date) ? { ...WORK, name: '调休上班' } : undefined
}

/** The totals of a month. A day without an entry is a working day or a day off, as in the calendar. */
export function monthTotals(rows: readonly DayRow[]) {
  const restDays = rows.filter(({ data, type }) => (data ? data.type : type)).length
  return { workDays: rows.length - restDays, restDays, ...totalsOf(rows.flatMap(({ hours }) => hours)) }
}

export const widgetSnapshot = (rows: readonly DayRow[], month: string, today: string) => ({
  year: +month.slice(0, 4),
  month: +month.slice(5, 7),
  days: rows.map((row) => ({
    date: row.date,
    day: +row.date.slice(8),
    shiftName: row.data?.shiftName || null,
    type: row.type,
    displayTag: widgetTag(row).text,
    displayColor: widgetTag(row).colour,
    isToday: row.date === today,
    isWeekend: isWeekend(row.date),
    hoursData: row.hours.length ? totalsOf(row.hours).hoursText : null,
  })),
})

type Coloured = Pick<Shift, 'name' | 'color'>
const SPARE_COLOURS = ['#4A90E2', '#5BA8C8', '#6B7ED4', '#8B6ED4', '#E2A35A', '#5ABD7E', '#F06292', '#26C6DA']

/** A deleted shift isn't in the list any more, but its records still have its colour. */
const colourIn = (colours: Map<string, string>, name: string, records: readonly { shiftColor?: string }[]) =>
  (colours.get(name) ?? records[0]?.shiftColor) || USUAL_COLOUR

const hourGroupsOf = (count: ShiftCount, colours: Map<string, string>) =>
  Object.entries(count.shiftWorkHourGroup).map(([name, records]) => ({
    name,
    records,
    colour: colourIn(colours, name, records),
    ...totalsOf(records),
  }))
const grandTotals = (count: ShiftCount) => totalsOf(Object.values(count.shiftWorkHourGroup).flat())

/** Only counts scheduled days. Shifts without a colour take the spare ones in turn. */
export function dayStatistics(count: ShiftCount, shifts: readonly Coloured[]) {
  let spare = 0
  const colours = new Map(shifts.map(({ name, color }) => [name, color || SPARE_COLOURS[spare++ % SPARE_COLOURS.length]!]))
  colours.set(REST.name, REST.color)
  const groups = Object.entries(count.shiftWorkDayGroup)
  const totalDays = sum(groups.map(([, days]) => days.length))
  const resting = groups.filter(([name, days]) => name === REST.name || days[0]?.type === 1)
  const restDays = sum(resting.map(([, days]) => days.length))
  return {
    totalDays,
    restDays,
    workDays: totalDays - restDays,
    ...grandTotals(count),
    shiftGroups: groups
      .map(([name, days]) => ({ name, days, colour: colourIn(colours, name, days), pct: shareOf(days.length, totalDays) }))
      .sort((a, b) => b.days.length - a.days.length),
    hourGroups: hourGroupsOf(count, colours)
      .map((group) => ({ ...group, avgPrice: fixed(group.pay / group.hours, 1) }))
      .sort((a, b) => +b.hoursText - +a.hoursText),
  }
}

export function hourStatistics(count: ShiftCount, shifts: readonly Coloured[]) {
  const totals = grandTotals(count)
  const groups = hourGroupsOf(count, new Map(shifts.map(({ name, color }) => [name, color])))
    .map((group) => ({ ...group, pct: shareOf(group.hours, totals.hours), avgHours: fixed(group.hours / group.records.length, 1) }))
    .sort((a, b) => b.hours - a.hours)
  return { ...totals, groups }
}
