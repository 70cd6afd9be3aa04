import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

/** The phone asks no outside service itself: such a cover comes through the server. */
export const isOutside = (cover: string) => cover.startsWith('http')

/** An outside cover as a `data:` address; "" when it can't be had. */
export async function fetchCover(url: string) {
  const reply = await $api.getBookCover({ url })
  return isDone(reply) ? reply.data : ''
}
