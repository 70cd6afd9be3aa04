import { marksOf, videoLog } from '../../../model/books/media'
import { type Call, readId } from '../../call'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { follow, viewingsOf } from './follow'

/** Writes or removes an entry; its show follows. */
function withShow(call: Call, videoId: number, write: () => number) {
  const marks = marksOf(call.house.kind('video').own(call, videoId), viewingsOf(call, videoId))
  const id = write()
  follow(call, videoId, marks)
  return id
}

export default ownedKind(videoLog, {
  order: sql`"time" DESC, "id" DESC`,
  filters: { videoId: true },
  indexes: [['videoId'], ['time']],
  ends: {
    appUpdate(call, logs) {
      const known = readId(call.input.id)
      // An entry stays with its show.
      const videoId = known ? logs.own(call, known).videoId : readId(call.input.videoId)
      return withShow(call, videoId, () => logs.save(call, { ...call.input, videoId }))
    },
    appDelete: (call, logs) => withShow(call, logs.own(call, call.id).videoId, () => logs.remove(call, call.id)),
  },
})
