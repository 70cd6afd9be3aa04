import { randomBytes, timingSafeEqual } from 'node:crypto'
import { Refusal } from '../../model/refusal'
import type { Call } from '../call'
import { inMemory } from '../inMemory'
import { Limit } from './limit'
import { accountOf } from './signIn'

const WAIT_MS = 3 * 60_000
/** Everybody on the same network has the same address from outside, so this is the limit for all of them. */
const MOST_OF_SENDER = 100
const MOST = 50_000

interface Waiting {
  secret: Buffer
  at: number
  /** The token of the phone that allowed it. */
  token?: string
}
/** The desktops that are showing a code, the oldest first. */
const desktops = inMemory(() => new Map<string, Waiting>())
const codesShown = new Limit([{ most: MOST_OF_SENDER, of: 'sender', within: WAIT_MS, refusal: '获取次数过多，请稍后再试' }])

function waitingNow(call: Call) {
  const waiting = desktops(call)
  for (const [uuid, { at }] of waiting)
    if (Math.abs(call.now.getTime() - at) > WAIT_MS || waiting.size > MOST) waiting.delete(uuid)
    else break
  return waiting
}

const expired = () => new Refusal('二维码已失效，请刷新后重试')

/** A desktop wants to sign in. The `uuid` goes into the QR code, and only the desktop knows the `secret`. */
export function showCode(call: Call) {
  codesShown.count(call)
  const [uuid, secret] = [randomBytes(16).toString('hex'), randomBytes(32)]
  waitingNow(call).set(uuid, { secret, at: call.now.getTime() })
  return { uuid, secret: secret.toString('hex') }
}

/** A signed-in phone has scanned the code, and signs the desktop in to its account. */
export function grant(call: Call) {
  const found = waitingNow(call).get(String(call.input.uuid))
  if (!found || found.token) throw expired()
  found.token = call.token
}

/** Returns the account that the desktop may use, but only once. 0 until somebody has scanned the code. */
export function collect(call: Call): number {
  const waiting = waitingNow(call)
  const uuid = String(call.input.uuid)
  const found = waiting.get(uuid)
  const secret = Buffer.from(String(call.input.secret), 'hex')
  if (!found || secret.length !== found.secret.length || !timingSafeEqual(secret, found.secret)) throw expired()
  if (!found.token) return 0
  waiting.delete(uuid)
  // The permission ends with the phone's own sign-in, for example after the password was reset.
  const user = accountOf(call.store, found.token, call.now)
  if (!user) throw expired()
  return user
}
