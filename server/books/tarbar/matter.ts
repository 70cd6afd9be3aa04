import { addDays, daysIn, periodOf } from '../../../model/day'
import { day } from '../../../model/fields'
import type { Period } from '../../../model/period'
import { type Matter, type MatterLog, fallsOn, matter, onlyDay, wasDoneOn } from '../../../model/books/tarbar/matter'
import { type Call, type Reading, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { during } from '../../period'
import { type Store, sql, within } from '../../store'
import { inTurns } from '../../turns'
import dayView, { forgetMarks, markedOn } from '../../common/dayView'

/** A day of a matter. `markId` is the id of the mark in the View tab, which decides whether it was done. */
interface MatterDay {
  time: string
  status: 0 | 1
  markId: number | ''
}

/**
 * Returns the matters that may be due in a period, and a function that tells the state of one on a day. That function usually
 * returns undefined.
 */
export async function mattersIn(call: Reading, { from, to }: Pick<Period, 'from' | 'to'>) {
  const rows = await dayView.rows(call, sql`"type" = 'matter' AND ${during('time', { from, to })}`)
  const marks = new Map(rows.map((mark) => [`${mark.viewItemId} ${mark.time}`, mark]))
  const done = [...marks.values()].filter(({ status }) => status).map(({ viewItemId }) => viewItemId)
  // This skips old matters that don't repeat, which may be years of them.
  const mayReach = sql`"startTime" >= ${from} OR "endTime" >= ${from} OR "matterRepeat" ->> 'type' > 0`
  const matters = await kind.rows(call, sql`("startTime" < ${addDays(to, 1)} AND (${mayReach})) OR ${within(sql`"id"`, done)}`)
  const onDay = (matter: Matter, time: string): MatterDay | undefined => {
    const mark = time === onlyDay(matter) ? undefined : marks.get(`${matter.id} ${time}`)
    // What was ticked off stays visible, whatever the rule says now.
    if (!mark?.status && !fallsOn(matter, time)) return undefined
    return { time, status: mark?.status ?? (wasDoneOn(matter, time) ? 1 : 0), markId: mark?.id ?? '' }
  }
  return { matters, onDay }
}

const asked = day('日期')

async function review(call: Reading): Promise<MatterLog[]> {
  const { queryType, reviewTime } = call.input
  const period = periodOf(Number(queryType) === 2 ? 2 : 1, (asked.read(reviewTime) as string) || call.today)
  const days = daysIn(period)
  const { matters, onDay } = await mattersIn(call, period)
  const logs = await inTurns(matters, (matter) => {
    const ownDays = days.flatMap((day) => onDay(matter, day) ?? [])
    return { matter, log: Object.fromEntries(ownDays.map(({ time, status }) => [time, status])) }
  })
  return logs.filter(({ log }) => Object.keys(log).length)
}

/**
 * The last tick counts. Completing a matter overrides the days that were unticked in the View tab. The ticked days stay as its
 * history.
 */
function save(call: Call, kind: Kind<Matter>): number {
  const known = readId(call.input.id)
  const before = known ? kind.own(call, known) : undefined
  const id = kind.save(call, call.input)
  if (before && !before.isComplete && kind.own(call, id).isComplete) forgetMarks(call, 'matter', id, sql`"status" = 0`)
  return id
}

/** A matter that doesn't repeat is done as a whole. Earlier versions only marked its day, so the board didn't show it as done. */
export function completeByMarks(store: Store) {
  const ofOnlyDay = sql`"dayView"."type" = 'matter' AND "viewItemId" = "matter"."id" AND "time" = substr("startTime", 1, 10)
    AND coalesce("matterRepeat" ->> 'type', 0) = 0 AND coalesce("endTime", '') <= "time"`
  store.run(sql`UPDATE "matter" SET "isComplete" = "dayView"."status", "completeTime" = iif("dayView"."status", "dayView"."updateTime", '')
    FROM "dayView" WHERE ${ofOnlyDay} AND "isComplete" <> "dayView"."status"`)
  store.run(sql`DELETE FROM "dayView" WHERE EXISTS (SELECT 1 FROM "matter" WHERE ${ofOnlyDay})`)
}

const kind: Kind<Matter> = ownedKind(matter, {
  // The board reverses the list, so that the newest is at the top.
  order: sql`"id"`,
  doneOn: markedOn('matter'),
  removed: (id, call) => forgetMarks(call, 'matter', id),
  handlers: { appUpdate: save, appMatterReview: review },
})

export default kind
