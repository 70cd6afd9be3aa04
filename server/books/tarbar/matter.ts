import { addDays, periodDays } from '../../../model/day'
import { day } from '../../../model/fields'
import { type Matter, type MatterLog, fallsOn, matter } from '../../../model/books/tarbar/matter'
import type { Call } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during } from '../../period'
import { sql } from '../../store'
import dayView, { forgetMarks } from '../../common/dayView'

/** One day of a matter; `markId` is the View tab's mark of that day, which decides whether it was done. */
export interface MatterDay {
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
  return kind
    .rows(call, sql`"startTime" < ${addDays(to, 1)}`)
    .map((matter) => ({
      matter,
      days: days
        .filter((day) => fallsOn(matter, day))
        .map((time) => {
          const mark = marks.get(`${matter.id} ${time}`)
          return { time, status: mark?.status ?? matter.isComplete, markId: mark?.id ?? ('' as const) }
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

const kind = ownedKind(matter, {
  // The board turns the list round, so that the newest stands on top.
  order: sql`"id"`,
  removed: (id, call) => forgetMarks(call, 'matter', id),
  ends: { appMatterReview: review },
})

export default kind
