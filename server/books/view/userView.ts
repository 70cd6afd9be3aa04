import { standingDays } from '../../../model/books/countdownDay/occurrence'
import { isReached } from '../../../model/books/habit'
import { type Target, gainOf, isCompleted, runsOn } from '../../../model/books/target'
import { type EntryType, type Items, type ViewEntry, userView } from '../../../model/books/view/entry'
import { daysIn } from '../../../model/day'
import { groupBy } from '../../../model/group'
import { versionOn } from '../../../model/versions'
import type { Period } from '../../../model/period'
import { Refusal } from '../../../model/refusal'
import type { Reading } from '../../call'
import { iconUrlOf } from '../../common/iconCatalogue'
import { ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { sql } from '../../store'
import { inTurns } from '../../turns'
import { countedDays } from '../countdownDay/event'
import { habitsIn } from '../habit/habit'
import { mattersIn } from '../tarbar/matter'
import { schedulesIn } from '../tarbar/schedule'

/**
 * The entries of one book on a day, in the book's own order. It checks each record for each day, which may be very many. If a
 * record has no entry, it yields undefined, so that other requests get their turn.
 */
type EntriesOn = (day: string) => Iterable<ViewEntry | undefined>
type Source = (call: Reading, period: Period) => Promise<EntriesOn>

/** `mark` is the row that says whether it was done on that day. */
const entry = <T extends EntryType>(
  type: T,
  time: string,
  name: string,
  item: Items[T],
  mark?: Partial<Pick<ViewEntry, 'id' | 'status'>>,
) => ({ id: mark?.id ?? '', type, name, status: mark?.status ?? 0, time, item: JSON.stringify(item) }) satisfies ViewEntry

/** Yields what `tell` returns for each record. */
function* each<R>(records: Iterable<R | undefined>, tell: (record: R) => ViewEntry | undefined) {
  for (const record of records) yield record && tell(record)
}

const habits: Source = async (call, period) => {
  const habitsOn = await habitsIn(call, period)
  return (day) =>
    each(habitsOn(day), (habit) => {
      const { id, userId, name, background, checkedIcon, iconUrl, isLog, repeatNum } = habit
      const { repeatType, repeatTime } = versionOn(habit.versions, day)
      const habitLogs = habit.habitLogs.map(({ id, time, createTime, remark }) => ({ id, time, createTime, remark }))
      const item = { id, userId, name, background, checkedIcon, iconUrl, isLog, repeatType, repeatTime, repeatNum, habitLogs }
      return entry('habit', day, name, item, { id: habitLogs[0]?.id, status: isReached(habit) ? 1 : 0 })
    })
}

const targets: Source = async (call, period) => {
  const logs = await call.house.kind('targetLog').rows(call, during('time', period))
  const steps = groupBy(logs, ({ viewItemId, time }) => `${viewItemId} ${time}`)
  const kind = call.house.kind('target')
  const targets = await kind.rows(call)
  const reached = new Set((await kind.answer<Target>(call, targets)).filter(isCompleted).map(({ id }) => id))
  return (day) =>
    each(targets, (target) => {
      const ofDay = steps.get(`${target.id} ${day}`) ?? []
      const status = gainOf(ofDay) ? 1 : 0
      // What was done stays visible, even if the target now starts later or was archived.
      if (!status && !runsOn(target, day)) return undefined
      if (!ofDay.length && reached.has(target.id)) return undefined
      const { versions: _, ...shown } = target
      const item = { ...shown, iconUrl: iconUrlOf(target.checkedIcon ?? 0) }
      return entry('target', day, target.name, item, { id: ofDay.at(-1)?.id, status })
    })
}

/** The newest comes first, as on the board. */
const matters: Source = async (call, period) => {
  const { matters, onDay } = await mattersIn(call, period)
  matters.reverse()
  return (day) =>
    each(matters, (matter) => {
      const found = onDay(matter, day)
      return found && entry('matter', day, matter.title, matter, { id: found.markId, status: found.status })
    })
}

const schedules: Source = async (call, period) => {
  const schedulesOn = await schedulesIn(call, period)
  return (day) =>
    each(schedulesOn(day), ({ eventIds: _, ...schedule }) =>
      entry('schedule', day, schedule.name, schedule, { status: schedule.scheduleLog?.status }),
    )
}

const memorialDays: Source = async (call, period) => {
  const rows = await call.house.kind('dayView').rows(call, sql`"type" = 'event' AND ${during('time', period)}`)
  const marks = new Map(rows.map((mark) => [`${mark.viewItemId} ${mark.time}`, mark]))
  const events = await inTurns(await countedDays(call), ({ versions, ...event }) => ({
    event,
    days: standingDays({ versions }, period.from, period.to),
  }))
  return (day) =>
    each(events, ({ event, days }) => {
      const mark = marks.get(`${event.id} ${day}`)
      // What was ticked off stays visible, whatever its date is now, and even if it was archived.
      return days.includes(day) || mark?.status ? entry('event', day, event.eventName, event, mark) : undefined
    })
}

async function getView(call: Reading): Promise<Record<string, Iterable<ViewEntry | undefined>>> {
  const type = Number(call.input.type)
  if (![1, 2, 3].includes(type)) throw new Refusal('类型不正确')
  const period = readPeriod(type - 1, call.input.time || call.today)
  // In the order of their switches.
  const books: EntriesOn[] = []
  for (const source of [habits, targets, matters, schedules, memorialDays]) books.push(await source(call, period))
  function* entriesOn(day: string) {
    for (const book of books) yield* book(day)
  }
  return Object.fromEntries(daysIn(period).map((day) => [day, entriesOn(day)]))
}

export default ownedKind(userView, { handlers: { getView } })
