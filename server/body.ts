import type { IncomingHttpHeaders } from 'node:http'
import type { Operation } from '../model/operations'
import { Refusal } from '../model/refusal'
import { isModest } from '../model/shape'
import { nextTurn } from './turns'

/*
 * Checks the bodies of requests. Whatever is accepted can be passed to `String` and `Number`, and is read without holding up
 * other requests.
 */

const MB = 1024 * 1024
/** The limit for senders who aren't signed in. */
export const SMALL_BODY = 16 * 1024
export const bodyLimitOf = ({ open, large }: Operation) => (open ? SMALL_BODY : large ? 8 * MB : 2 * MB)

export const MALFORMED = new Refusal('请求格式有误')
export const TOO_LARGE = new Refusal('内容过大')

/** Refuses names that would hide the methods that every object has. */
const isHarmless = (value: unknown): boolean =>
  typeof value !== 'object' || !value || Object.entries(value).every(([name, part]) => !(name in Object.prototype) && isHarmless(part))

/** A body that is a list contains records. */
const isSound = (body: unknown) => isHarmless(body) && (!Array.isArray(body) || body.every((row) => row && typeof row === 'object'))

/** In bytes. Reading ten million of them takes a quarter of a second. */
const LONG = 200_000

export const hasFile = ({ 'content-type': type = '' }: IncomingHttpHeaders) => type.startsWith('multipart/')

/** Whether a request will need much memory for its body. A form's file is written to the disk while it arrives. */
export const isLong = (headers: IncomingHttpHeaders) =>
  !hasFile(headers) && (!!headers['transfer-encoding'] || Number(headers['content-length']) > LONG)

/** A deletion may have an empty body. */
function parsed(text: string): unknown {
  if (!isModest(text)) throw TOO_LARGE
  try {
    const body: unknown = JSON.parse(text || '{}')
    if (isSound(body)) return body
  } catch {
    // The error is thrown below.
  }
  throw MALFORMED
}

/**
 * Long bodies are read one at a time, and other requests are served in between. The work on their content also starts with a new
 * turn.
 */
export async function readJsonBody(body: Buffer): Promise<unknown> {
  const others = async () => body.length > LONG && nextTurn()
  await others()
  const read = parsed(String(body))
  await others()
  return read
}

/** Only the sign-in sends a form. */
export function readFormBody(body: Buffer): unknown {
  if (body.length > SMALL_BODY) throw TOO_LARGE
  return Object.fromEntries(new URLSearchParams(String(body)))
}
