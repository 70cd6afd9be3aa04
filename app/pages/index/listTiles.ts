import type { FeatureRow } from '@model/feature'
import { isOutOfReach } from '@/shell/connection'
import { type User, storage } from '@/shell/storage'
import { $api } from '@/utils/api'
import { type Envelope, isDone, replyWith } from '@/utils/requset'

const PATIENCE_MS = 300

/** The tiles from the server. If it can't be reached, these are the last ones that were loaded, marked with `isKept`. */
export async function listTiles(user: User): Promise<Envelope<FeatureRow[]>> {
  const last = storage.getSync('tiles')
  const kept = last?.userId === user.id && { ...replyWith(last.rows), isKept: true as const }
  const asked = user.isGuest ? $api.listVisitor() : $api.listFeatureNew({ userId: user.id })
  const late = kept && isOutOfReach.value && new Promise<typeof kept>((done) => setTimeout(done, PATIENCE_MS, kept))
  const reply = await (late ? Promise.race([asked, late]) : asked)
  if (!isDone(reply)) return kept || reply
  try {
    if (!reply.isKept) storage.setSync('tiles', { userId: user.id, rows: reply.data })
  } catch {
    // If the phone is full, the next start without a connection has no tiles.
  }
  return reply
}
