import { DURATIONS, type DayRow, REST, type Shift, cycleOf, isWeekend, workDay } from '../../../model/books/classManager'
import { addMonthsToDay, daysBetween, daysFrom, isDay, monthDays } from '../../../model/day'
import { groupBy } from '../../../model/group'
import { holidaysOf } from '../../../model/holidays'
import type { Period } from '../../../model/period'
import { Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during, readDay, readPeriod } from '../../period'
import { sql } from '../../store'

const entry = (day: string, shiftId: number) => ({ day, shiftId, type: shiftId === REST.id ? 1 : 0 })

/** Also finds deleted shifts, because their days keep the name. */
function shiftFinder(call: Reading) {
  const found = new Map<number, Shift>()
  return (id: number) => found.get(id) ?? found.set(id, call.house.kind('workShift').read(call, id)).get(id)!
}

export function withShifts<R extends { shiftId: number }>(rows: readonly R[], call: Reading) {
  const shiftOf = shiftFinder(call)
  return rows.map((row) => ({ ...row, shiftName: shiftOf(row.shiftId).name, shiftColor: shiftOf(row.shiftId).color }))
}

const hoursOf = async (call: Reading, period: Period) =>
  withShifts(await call.house.kind('workHours').rows(call, during('day', period), sql`"day", "id"`), call)

export default ownedKind(workDay, {
  order: sql`"day"`,
  unique: ['day'],
  handlers: {
    async appList(call, kind) {
      const month = readPeriod(2, call.input.queryMonth ?? call.today)
      const { holidays, makeUpDays } = holidaysOf(+month.from.slice(0, 4))
      const entries = new Map((await kind.rows(call, during('day', month))).map((row) => [row.day, row]))
      const hours = groupBy(await hoursOf(call, month), ({ day }) => day)
      const shiftOf = shiftFinder(call)
      return monthDays(month.from).map((date): DayRow => {
        const row = entries.get(date)
        const type = holidays.has(date) ? 2 : isWeekend(date) && !makeUpDays.has(date) ? 1 : 0
        return {
          date,
          type,
          typeDes: holidays.get(date) ?? (type ? '休息日' : ''),
          data: row
            ? { id: row.id, revision: row.revision, type: row.type, shiftId: row.shiftId, shiftName: shiftOf(row.shiftId).name }
            : null,
          hours: hours.get(date) ?? [],
          shiftColor: (row && shiftOf(row.shiftId).color) || null,
        }
      })
    },

    // The day identifies the entry. An id in the request is ignored.
    appUpdate(call, kind) {
      const { day, shiftId, revision } = call.input
      return kind.save(call, { ...entry(readDay(day), readId(shiftId)), revision })
    },

    appCalculate(call, kind) {
      const [first, months] = [readDay(call.input.day), Number(call.input.duration)]
      if (!DURATIONS.includes(months) || !isDay(addMonthsToDay(first, months))) throw new Refusal('重复时长不正确')
      const rule = call.house.kind('workRule').read(call, readId(call.input.ruleId))
      const cycle = cycleOf(rule.content, call.house.kind('workShift').rows(call))
      if (!cycle.length) throw new Refusal('规则中的班次已被删除')
      const days = daysFrom(first, daysBetween(first, addMonthsToDay(first, months)))
      days.forEach((day, i) => kind.save(call, entry(day, cycle[i % cycle.length]!.id)))
      return days.length
    },

    async appCount(call, kind) {
      const period = readPeriod(call.input.queryType, call.input.queryTime ?? call.today)
      const byName = <R extends { shiftName: string }>(rows: R[]) => Object.fromEntries(groupBy(rows, ({ shiftName }) => shiftName))
      const days = withShifts(await kind.rows(call, during('day', period)), call)
      return {
        shiftWorkDayGroup: byName(
          days.map(({ day, type, shiftId, shiftName, shiftColor }) => ({ day, type, shiftId, shiftName, shiftColor })),
        ),
        shiftWorkHourGroup: byName(await hoursOf(call, period)),
      }
    },
  },
})
