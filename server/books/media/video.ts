import { type Video, WATCHED, isTold, marksOf, momentOf, rollUp, standingOf, video } from '../../../model/books/media'
import { sum } from '../../../model/decimal'
import { groupBy, groupByDay } from '../../../model/group'
import { changedIn, markedBy } from '../../../model/marks'
import { Refusal } from '../../../model/refusal'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { sql, within } from '../../store'
import { follow, viewingsOf } from './follow'

export default ownedKind(video, {
  children: { videoLog: 'videoId' },
  check({ name }) {
    if (!name) throw new Refusal('请输入影视名称')
  },
  ends: {
    appUpdate(call, shows) {
      const { marks: _, ...values } = call.input
      const known = readId(values.id)
      if (!known) {
        const id = shows.insert(call, values)
        return shows.change(call, id, { marks: [{ at: '', ...standingOf(shows.own(call, id)) }] })
      }
      const before = shows.own(call, known)
      const logs = viewingsOf(call, known)
      const marks = marksOf(before, logs)
      const now = shows.own(call, shows.change(call, known, values))
      // By hand is last, also where an entry is dated later.
      const at = logs.map(momentOf).reduce((last, moment) => (moment > last ? moment : last), call.moment)
      const change = changedIn(standingOf(before), standingOf(now))
      return follow(
        call,
        known,
        markedBy(marks, change, at, (marks) => rollUp(now, marks, logs)),
      )
    },
    async appCount(call, kind) {
      const queryTime = String(call.input.queryTime || call.today)
      const period = readPeriod(queryTime.length === 4 ? 3 : 2, queryTime)
      const videoLogs = await call.house.kind('videoLog').rows(call, during('time', period), sql`"time", "id"`)
      const ids = videoLogs.map(({ videoId }) => videoId)
      const shows = await kind.rows(
        call,
        sql`${within(sql`"id"`, ids)} OR ("status" = ${WATCHED} AND ${during('watchDate', period)})`,
        sql`"id"`,
      )
      const entries = groupBy(
        await call.house.kind('videoLog').rows(
          call,
          within(
            sql`"videoId"`,
            shows.map(({ id }) => id),
          ),
        ),
        ({ videoId }) => videoId,
      )
      // An older show may still wear the day on which it was wished for.
      const isHere = (show: Video) => {
        const logs = entries.get(show.id) ?? []
        return !!show.marks || ids.includes(show.id) || rollUp(show, marksOf(show, logs), logs).watchDate.startsWith(queryTime)
      }
      return {
        videos: shows.filter(isHere).map((show) => ({ ...show, isTold: isTold(show, entries.get(show.id) ?? []) })),
        videoLogs,
        timeMap: Object.fromEntries([...groupByDay(videoLogs)].map(([day, logs]) => [day, sum(logs.map(({ duration }) => duration))])),
      }
    },
  },
})
