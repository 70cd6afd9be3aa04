import { type VideoLog, WATCHED, unwritten, video } from '../../../model/books/media'
import { sum } from '../../../model/decimal'
import { groupBy, groupByDay } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { sql, within } from '../../store'
import { inTurns } from '../../turns'
import { shows } from './progress'

export default ownedKind(video, {
  check({ name }) {
    if (!name) throw new Refusal('请输入影视名称')
  },
  handlers: {
    appUpdate: shows.save,
    async appCount(call, kind) {
      const queryTime = String(call.input.queryTime || call.today)
      const period = readPeriod(queryTime.length === 4 ? 3 : 2, queryTime)
      const entries = call.house.kind('videoLog')
      const written = await entries.rows(call, during('time', period), sql`"time", "id"`)
      const ids = written.map(({ videoId }) => videoId)
      // The facts contain what the user has set, as text: "day":"2026-03-14".
      const isSaid = sql`"facts" LIKE ${`%":"${queryTime.slice(0, queryTime.length === 4 ? 4 : 7)}-%`}`
      const isDated = sql`"status" = ${WATCHED} AND ${during('watchDate', period)}`
      const rows = await kind.rows(call, sql`${within(sql`"id"`, ids)} OR ${isSaid} OR (${isDated})`, sql`"id"`)
      const ofThem = within(
        sql`"videoId"`,
        rows.map(({ id }) => id),
      )
      const byShow = groupBy(await entries.rows(call, ofThem), ({ videoId }) => videoId)
      const others = (await inTurns(rows, (show) => unwritten(show, byShow.get(show.id) ?? []))).flat()
      // If a film's entry has no minutes, the film is still listed once on that day.
      const isTold = (log: VideoLog) => others.some(({ videoId, time }) => videoId === log.videoId && time === log.time)
      const videoLogs = [...written.filter((log) => !isTold(log)), ...others.filter(({ time }) => time >= period.from && time <= period.to)]
      const seen = new Set(videoLogs.map(({ videoId }) => videoId))
      return {
        videos: rows.filter(({ id }) => seen.has(id)),
        videoLogs,
        timeMap: Object.fromEntries([...groupByDay(videoLogs)].map(([day, logs]) => [day, sum(logs.map(({ duration }) => duration))])),
      }
    },
  },
})
