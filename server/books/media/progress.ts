import { watching } from '../../../model/books/media'
import { following } from '../../progress'
import { sql } from '../../store'

export const shows = following(
  watching,
  ({ house }) => house.kind('video'),
  // If an earlier day has two entries, the one that was made last is used.
  (call, videoId) => call.house.kind('videoLog').rows(call, sql`"videoId" = ${videoId}`, sql`"id"`),
)
