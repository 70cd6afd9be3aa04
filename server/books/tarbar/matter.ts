import { addDays, periodDays } from '../../../model/day'
import { day } from '../../../model/fields'
import { type Matter, type MatterLog, fallsOn, matter, wasDoneOn } from '../../../model/books/tarbar/matter'
import { type Call, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { during } from '../../period'
import { sql } from '../../store'
import dayView, { forgetMarks } from '../../common/dayView'

/** One day of a matter; `markId` is the View tab's mark of that day, which decides whether it was done. */
interface MatterDay {
  time: string
  status: 0 | 1
  markId: number | ''
}

/** The account's matters with those of the days (in order, without gaps) on which they fall; without the others. */
export function mattersOn(call: Call, days: readonly string[]): { matter: Matter; days: MatterDay[] }[] {
  const [from, to] = [days[0]!, days.at(-1)!]
  const marks = new Map(
    dayView.rows(call, sql`"type" = 'matter' AND ${during('time', { from, to })}`).map((mark) => [`${mark.viewItemId} ${mark.time}`, mark]),
  )
  // Years of matters that happened once are not even read.
  const mayReach = sql`"startTime" >= ${from} OR "endTime" >= ${from} OR "matterRepeat" ->> 'type' > 0`
  return kind
    .rows(call, sql`"startTime" < ${addDays(to, 1)} AND (${mayReach})`)
    .map((matter) => ({
      matter,
      days: days
        .filter((day) => fallsOn(matter, day))
        .map((time) => {
          const mark = marks.get(`${matter.id} ${time}`)
          return { time, status: mark?.status ?? (wasDoneOn(matter, time) ? 1 : 0), markId: mark?.id ?? ('' as const) }
        }),
    }))
    .filter(({ days }) => days.length)
}

const asked = day('日期')

function review(call: Call): MatterLog[] {
  const { queryType, reviewTime } = call.input
  const days = periodDays(Number(queryType) === 2 ? 2 : 1, (asked.read(reviewTime) as string) || call.today)
  return mattersOn(call, days).map(({ matter, days }) => ({
    matter,
    log: Object.fromEntries(days.map(({ time, status }) => [time, status])),
  }))
}

/**
 * The last tick holds, wherever it was made: completing a matter overrules the days that were unticked in the View
 * tab, and reopening a matter of one day overrules that day's tick. The ticks of a longer one are its history, and stay.
 */
function save(call: Call, kind: Kind<Matter>): number {
  const known = readId(call.input.id)
  const before = known ? kind.own(call, known) : undefined
  const id = kind.save(call, call.input)
  const { isComplete, matterRepeat, startTime, endTime } = kind.own(call, id)
  const isOfOneDay = !matterRepeat?.type && endTime <= startTime
  if (before && before.isComplete !== isComplete && (isComplete || isOfOneDay))
    forgetMarks(call, 'matter', id, sql`"status" <> ${isComplete}`)
  return id
}

const kind: Kind<Matter> = ownedKind(matter, {
  // The board turns the list round, so that the newest stands on top.
  order: sql`"id"`,
  filters: { isComplete: true },
  removed: (id, call) => forgetMarks(call, 'matter', id),
  ends: { appUpdate: save, appMatterReview: review },
})

export default kind
