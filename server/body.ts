import type { Operation } from '../model/operations'
import { Refusal } from '../model/refusal'
import { isModest } from '../model/shape'
import { nextTurn } from './turns'

/*
 * What a request may bring. Whatever passes here can be handed to `String` and `Number`, and was read
 * without holding up the other requests.
 */

const MB = 1024 * 1024
/** For senders whom nobody knows. */
export const SMALL_BODY = 16 * 1024
export const bodyLimitOf = ({ open, large }: Operation) => (open ? SMALL_BODY : large ? 8 * MB : 2 * MB)

export const MALFORMED = new Refusal('请求格式有误')
export const TOO_LARGE = new Refusal('内容过大')

/** Names that would hide what every object can do. */
const isHarmless = (value: unknown): boolean =>
  typeof value !== 'object' || !value || Object.entries(value).every(([name, part]) => !(name in Object.prototype) && isHarmless(part))

/** A body that is a list holds records. */
const isSound = (body: unknown) => isHarmless(body) && (!Array.isArray(body) || body.every((row) => row && typeof row === 'object'))

/** A tenth of a second of work hangs on each million characters. */
const LONG = 200_000

/** A delete may come with an empty body. */
function parsed(text: string): unknown {
  if (!isModest(text)) throw TOO_LARGE
  try {
    const body: unknown = JSON.parse(text || '{}')
    if (isSound(body)) return body
  } catch {
    // Told below.
  }
  throw MALFORMED
}

/** Long ones are taken one at a time, with the others in between, also before the work on what they hold. */
export async function readJsonBody(text: string): Promise<unknown> {
  if (text.length <= LONG) return parsed(text)
  await nextTurn()
  const body = parsed(text)
  await nextTurn()
  return body
}

/** Only the sign-in is a form. */
export function readFormBody(text: string): unknown {
  if (text.length > SMALL_BODY) throw TOO_LARGE
  return Object.fromEntries(new URLSearchParams(text))
}
