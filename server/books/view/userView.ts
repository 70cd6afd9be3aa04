import { occurrences } from '../../../model/books/countdownDay/occurrence'
import type { CountedDay } from '../../../model/books/countdownDay/event'
import { isReached } from '../../../model/books/habit'
import { gainOf, runsOn } from '../../../model/books/target'
import { type EntryType, type Items, type ViewEntry, userView } from '../../../model/books/view/entry'
import { daysBetween, daysFrom } from '../../../model/day'
import { groupBy, groupByDay } from '../../../model/group'
import { versionOn } from '../../../model/versions'
import type { Period } from '../../../model/period'
import { Refusal } from '../../../model/refusal'
import type { Call } from '../../call'
import { iconUrlOf } from '../../common/iconCatalogue'
import { ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { sql } from '../../store'
import { habitsIn } from '../habit/habit'
import { mattersOn } from '../tarbar/matter'
import { schedulesOn } from '../tarbar/schedule'

/** One book's entries of the period; those of a day in the book's own order. */
type Source = (call: Call, period: Period, days: string[]) => ViewEntry[]

const ACTIVE = sql`"status" = 0`

/** `mark` is the day's row that tells whether it was done. */
const entry = <T extends EntryType>(
  type: T,
  time: string,
  name: string,
  item: Items[T],
  mark?: Partial<Pick<ViewEntry, 'id' | 'status'>>,
) => ({ id: mark?.id ?? '', type, name, status: mark?.status ?? 0, time, item: JSON.stringify(item) }) satisfies ViewEntry

/** Finds the last of the rows that belong to a record and a day. */
function lastOf<R extends { viewItemId: number | null; time: string }>(rows: R[]) {
  const last = new Map(rows.map((row) => [`${row.viewItemId} ${row.time}`, row]))
  return (id: number, day: string) => last.get(`${id} ${day}`)
}

const habits: Source = (call, period, days) => {
  const habitsOn = habitsIn(call, period)
  return days.flatMap((day) =>
    habitsOn(day).map((habit) => {
      const { id, userId, name, background, checkedIcon, iconUrl, isLog, repeatNum } = habit
      const { repeatType, repeatTime } = versionOn(habit.versions, day)
      const habitLogs = habit.habitLogs.map(({ id, time, createTime, remark }) => ({ id, time, createTime, remark }))
      const item = { id, userId, name, background, checkedIcon, iconUrl, isLog, repeatType, repeatTime, repeatNum, habitLogs }
      return entry('habit', day, name, item, { id: habitLogs[0]?.id, status: isReached(habit) ? 1 : 0 })
    }),
  )
}

const targets: Source = (call, period, days) => {
  const steps = groupBy(call.house.kind('targetLog').rows(call, during('time', period)), ({ viewItemId, time }) => `${viewItemId} ${time}`)
  function markOf(id: number, day: string) {
    const ofDay = steps.get(`${id} ${day}`) ?? []
    return { id: ofDay.at(-1)?.id, status: gainOf(ofDay) ? 1 : 0 } as const
  }
  return call.house
    .kind('target')
    .rows(call, ACTIVE)
    .map((target) => ({ ...target, iconUrl: iconUrlOf(target.checkedIcon ?? 0) }))
    .flatMap((target) =>
      days.flatMap((day) => {
        const mark = markOf(target.id, day)
        // What was done stays in sight, also when the target begins later now.
        return mark.status || runsOn(target, day) ? entry('target', day, target.name, target, mark) : []
      }),
    )
}

/** The newest first, as on the board. */
const matters: Source = (call, _period, days) =>
  mattersOn(call, days)
    .reverse()
    .flatMap(({ matter, days }) =>
      days.map(({ time, status, markId }) => entry('matter', time, matter.title, matter, { id: markId, status })),
    )

const schedules: Source = (call, _period, days) =>
  days.flatMap((day) =>
    schedulesOn(call, day).map(({ eventIds: _, ...schedule }) =>
      entry('schedule', day, schedule.name, schedule, { status: schedule.scheduleLog?.status }),
    ),
  )

const memorialDays: Source = (call, period, days) => {
  const kind = call.house.kind('event')
  const markOf = lastOf(call.house.kind('dayView').rows(call, sql`"type" = 'event' AND ${during('time', period)}`))
  return (kind.answer(call, kind.rows(call, ACTIVE)) as CountedDay[]).flatMap((event) => {
    const due = new Set(occurrences(event, period.from, period.to))
    // What was ticked off stays in sight, whatever its date says now.
    const shown = days.filter((day) => due.has(day) || markOf(event.id, day)?.status)
    return shown.map((day) => entry('event', day, event.eventName, event, markOf(event.id, day)))
  })
}

function getView(call: Call): Record<string, ViewEntry[]> {
  const type = Number(call.input.type)
  if (![1, 2, 3].includes(type)) throw new Refusal('类型不正确')
  const period = readPeriod(type - 1, call.input.time || call.today)
  const days = daysFrom(period.from, daysBetween(period.from, period.to) + 1)
  // In the order of their switches.
  const entries = groupByDay([habits, targets, matters, schedules, memorialDays].flatMap((source) => source(call, period, days)))
  return Object.fromEntries(days.map((day) => [day, entries.get(day) ?? []]))
}

export default ownedKind(userView, { ends: { getView } })
