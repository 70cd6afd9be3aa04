import { addDays, daysIn, periodOf } from '../../../model/day'
import { day } from '../../../model/fields'
import type { Period } from '../../../model/period'
import { type Matter, type MatterLog, fallsOn, matter, onlyDay, wasDoneOn } from '../../../model/books/tarbar/matter'
import { type Call, type Reading, readId } from '../../call'
import { type Kind, ownedKind } from '../../ownedKind'
import { during } from '../../period'
import { type Store, sql, within } from '../../store'
import { inTurns } from '../../turns'
import dayView, { forgetMarks } from '../../common/dayView'

/** One day of a matter; `markId` is the View tab's mark of that day, which decides whether it was done. */
interface MatterDay {
  time: string
  status: 0 | 1
  markId: number | ''
}

/** The account's matters that may fall into a period, and what each is on one of its days: nothing, mostly. */
export async function mattersIn(call: Reading, { from, to }: Pick<Period, 'from' | 'to'>) {
  const rows = await dayView.rows(call, sql`"type" = 'matter' AND ${during('time', { from, to })}`)
  const marks = new Map(rows.map((mark) => [`${mark.viewItemId} ${mark.time}`, mark]))
  const done = [...marks.values()].filter(({ status }) => status).map(({ viewItemId }) => viewItemId)
  // Years of matters that happened once are not even read.
  const mayReach = sql`"startTime" >= ${from} OR "endTime" >= ${from} OR "matterRepeat" ->> 'type' > 0`
  const matters = await kind.rows(call, sql`("startTime" < ${addDays(to, 1)} AND (${mayReach})) OR ${within(sql`"id"`, done)}`)
  const onDay = (matter: Matter, time: string): MatterDay | undefined => {
    const mark = time === onlyDay(matter) ? undefined : marks.get(`${matter.id} ${time}`)
    // What was ticked off stays in sight, whatever its rule says now.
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

/** The last tick holds: completing a matter overrules the days that were unticked in the View tab. Those that were ticked are its history. */
function save(call: Call, kind: Kind<Matter>): number {
  const known = readId(call.input.id)
  const before = known ? kind.own(call, known) : undefined
  const id = kind.save(call, call.input)
  if (before && !before.isComplete && kind.own(call, id).isComplete) forgetMarks(call, 'matter', id, sql`"status" = 0`)
  return id
}

/** What happens once is done with its record. Earlier versions marked its day instead, and the board didn't hear of it. */
export function completeByMarks(store: Store) {
  const ofOnlyDay = sql`"dayView"."type" = 'matter' AND "viewItemId" = "matter"."id" AND "time" = substr("startTime", 1, 10)
    AND coalesce("matterRepeat" ->> 'type', 0) = 0 AND coalesce("endTime", '') <= "time"`
  store.run(sql`UPDATE "matter" SET "isComplete" = "dayView"."status", "completeTime" = iif("dayView"."status", "dayView"."updateTime", '')
    FROM "dayView" WHERE ${ofOnlyDay} AND "isComplete" <> "dayView"."status"`)
  store.run(sql`DELETE FROM "dayView" WHERE EXISTS (SELECT 1 FROM "matter" WHERE ${ofOnlyDay})`)
}

const kind: Kind<Matter> = ownedKind(matter, {
  // The board turns the list round, so that the newest stands on top.
  order: sql`"id"`,
  removed: (id, call) => forgetMarks(call, 'matter', id),
  handlers: { appUpdate: save, appMatterReview: review },
})

export default kind
