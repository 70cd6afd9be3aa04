import { type ShowMark, rollUp } from '../../../model/books/media'
import type { Call } from '../../call'
import { sql } from '../../store'

export const viewingsOf = (call: Call, videoId: number) => call.house.kind('videoLog').rows(call, sql`"videoId" = ${videoId}`)

/** Puts a show where its entries and the user's own marks say. */
export function follow(call: Call, videoId: number, marks: readonly ShowMark[]) {
  const shows = call.house.kind('video')
  const { currentEpisode, ...standing } = rollUp(shows.own(call, videoId), marks, viewingsOf(call, videoId))
  return shows.change(call, videoId, { marks, ...standing, currentEpisode: currentEpisode || null })
}
