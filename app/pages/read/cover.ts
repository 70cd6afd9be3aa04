import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

/** The phone sends no requests to other sites, so the server loads such a cover. */
export const isOutside = (cover: string) => cover.startsWith('http')

/** A cover from another site as a `data:` address. "" if it can't be loaded. */
export async function fetchCover(url: string) {
  const reply = await $api.getBookCover({ url })
  return isDone(reply) ? reply.data : ''
}
