import { watching } from '../../../model/books/media'
import { following } from '../../progress'
import { sql } from '../../store'

export const shows = following(
  watching,
  ({ house }) => house.kind('video'),
  // Of two entries for an earlier day the one that was made last counts.
  (call, videoId) => call.house.kind('videoLog').rows(call, sql`"videoId" = ${videoId}`, sql`"id"`),
)
