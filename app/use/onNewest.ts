import type { Envelope } from '@/utils/requset'
import { type Known, isConflict } from './edit/edit'

/**
 * For a tick, a drag or a picture that is saved at once and whose new value is made from the old one. If another device has
 * changed the record in the meantime, the same change is made again on the current record.
 *
 *     onNewest(dish, ({ id, revision, images }) => $api.updateDish({ id, revision, images: `${images},${path}` }))
 */
export async function onNewest<R extends Known, E extends Envelope<unknown> | undefined>(
  record: R,
  write: (record: R) => Promise<E>,
): Promise<E> {
  const reply = await write(record)
  return isConflict(reply) ? onNewest(reply!.data as R, write) : reply
}
