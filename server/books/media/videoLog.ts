import { videoLog } from '../../../model/books/media'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'

export default ownedKind(videoLog, {
  order: sql`"time" DESC, "id" DESC`,
  filters: { videoId: true },
  indexes: [['videoId'], ['time']],
})
