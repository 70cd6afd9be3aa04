import { storage } from './storage'

/** A short vibration, if the phone can do it and the account hasn't switched it off. */
export function vibrate(strength: 'light' | 'medium' = 'light') {
  if (!Number(storage.getSync('sound')?.warnShake)) navigator.vibrate?.(strength === 'light' ? 12 : 25)
}
