import type { Envelope } from '@/utils/requset'
import { type Known, isConflict } from './edit'

/**
 * For a tick, a drag or a picture that saves at once and makes the new value from the old one. Where another device has changed
 * the record meanwhile, the same is done again on the record as it is by now.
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
