import { watching } from '../../../model/books/media'
import { following } from '../../progress'
import { sql } from '../../store'

export const shows = following(
  watching,
  ({ house }) => house.kind('video'),
  (call, videoId) => call.house.kind('videoLog').rows(call, sql`"videoId" = ${videoId}`),
)
