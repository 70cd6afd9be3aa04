import type { PinRecord } from './keys'
import { storage } from './storage'

/* The phone never stores the PIN of its lock, only a salted hash of it. */

/** For new PINs. Each PIN is checked with the number of iterations that it was stored with. */
const ITERATIONS = Number(import.meta.env.VITE_PIN_ITERATIONS) || 100_000

const toHex = (bytes: Uint8Array) => [...bytes].map((byte) => byte.toString(16).padStart(2, '0')).join('')
const fromHex = (text: string) => Uint8Array.from(text.match(/../g) ?? [], (byte) => parseInt(byte, 16))

/** PBKDF2 with HMAC-SHA-256. Browsers only offer it over https and on localhost. Elsewhere a script calculates it. */
export async function digestPin(pin: string, salt: string, iterations: number, subtle: SubtleCrypto | null = crypto.subtle ?? null) {
  const digits = new TextEncoder().encode(pin)
  if (subtle) {
    const key = await subtle.importKey('raw', digits, 'PBKDF2', false, ['deriveBits'])
    const bits = await subtle.deriveBits({ name: 'PBKDF2', hash: 'SHA-256', salt: fromHex(salt), iterations }, key, 256)
    return toHex(new Uint8Array(bits))
  }
  const [{ pbkdf2Async }, { sha256 }] = await Promise.all([import('@noble/hashes/pbkdf2.js'), import('@noble/hashes/sha2.js')])
  return toHex(await pbkdf2Async(sha256, digits, fromHex(salt), { c: iterations, dkLen: 32 }))
}

/** The stored record of the current PIN. Undefined if there is none or if it can't be read. */
export function pinRecord(): PinRecord | undefined {
  const record = storage.getSync('app_lock_password')
  return typeof record === 'object' && record?.hash && record.salt && record.iterations ? record : undefined
}

/** `userId` is the account that the lock belongs to. */
export async function storeLockPin(pin: string, userId?: number) {
  const salt = toHex(crypto.getRandomValues(new Uint8Array(16)))
  const hash = await digestPin(pin, salt, ITERATIONS)
  storage.setSync('app_lock_password', { salt, hash, iterations: ITERATIONS, length: pin.length, userId })
}

export async function matchLockPin(pin: string): Promise<boolean> {
  const record = pinRecord()
  return !!record && (await digestPin(pin, record.salt, record.iterations)) === record.hash
}
