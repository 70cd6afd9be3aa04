import { WATCHED, video } from '../../../model/books/media'
import { sum } from '../../../model/decimal'
import { groupByDay } from '../../../model/group'
import { Refusal } from '../../../model/refusal'
import { ownedKind } from '../../ownedKind'
import { during, readPeriod } from '../../period'
import { sql, within } from '../../store'

export default ownedKind(video, {
  children: { videoLog: 'videoId' },
  check({ name }) {
    if (!name) throw new Refusal('请输入影视名称')
  },
  ends: {
    appCount(call, kind) {
      const queryTime = String(call.input.queryTime || call.today)
      const period = readPeriod(queryTime.length === 4 ? 3 : 2, queryTime)
      const videoLogs = call.house.kind('videoLog').rows(call, during('time', period), sql`"time", "id"`)
      const ids = videoLogs.map(({ videoId }) => videoId)
      const shows = kind.rows(call, sql`${within(sql`"id"`, ids)} OR ("status" = ${WATCHED} AND ${during('watchDate', period)})`, sql`"id"`)
      const logged = call.store.all<{ videoId: number }>(sql`SELECT DISTINCT "videoId" FROM "videoLog" WHERE "userId" = ${call.user}`)
      const withEntries = new Set(logged.map(({ videoId }) => videoId))
      return {
        videos: shows.map((show) => ({ ...show, hasEntries: withEntries.has(show.id) })),
        videoLogs,
        timeMap: Object.fromEntries([...groupByDay(videoLogs)].map(([day, logs]) => [day, sum(logs.map(({ duration }) => duration))])),
      }
    },
  },
})
