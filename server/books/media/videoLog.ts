import { videoLog } from '../../../model/books/media'
import { readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { shows } from './progress'

export default ownedKind(videoLog, {
  order: sql`"time" DESC, "id" DESC`,
  indexes: [['time']],
  handlers: {
    appUpdate(call, logs) {
      const known = readId(call.input.id)
      // An entry can't move to another show.
      const videoId = known ? logs.own(call, known).videoId : readId(call.input.videoId)
      const id = logs.save(call, { ...call.input, videoId })
      shows.follow(call, videoId)
      return id
    },
    appDelete(call, logs) {
      const { id, videoId } = logs.own(call, call.id)
      logs.remove(call, id)
      shows.follow(call, videoId)
      return id
    },
  },
})
