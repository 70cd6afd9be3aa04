import { clock } from './clock'
import { events } from './events'
import { globalData } from './globalData'
import { pinRecord, storeLockPin } from './pin'
import { storage } from './storage'

/*
 * The app's lock. It lies above the router: whatever the screens below it do, it stays until the right PIN
 * has been typed.
 */

export const lockIsOn = () => storage.getSync('app_lock_status') === true && !!pinRecord()

/** Seconds away until the lock is due again; -1: only at a start of the app. */
export const getAppLockDelay = () => Number(storage.getSync('app_lock_delay')) || 0

/** Keeps a lock on this phone: the one that a sign-in brings along, or that was just set. Without a PIN there is none. */
export async function keepLock(isOn: boolean, pin = '', userId?: number) {
  if (pin) await storeLockPin(pin, userId)
  else storage.removeSync('app_lock_password')
  storage.setSync('app_lock_status', isOn)
  unlockIfOff()
}

function lock() {
  try {
    events.emit('app-lock-before-show')
    // Takes the keyboard along.
    ;(document.activeElement as HTMLElement | null)?.blur()
  } finally {
    globalData.isLocked = true
  }
}

export function unlock() {
  globalData.isLocked = false
  globalData.backgroundAt = 0
}

/** Nobody has a PIN for a lock that was switched off, perhaps in another window. */
export function unlockIfOff() {
  if (globalData.isLocked && !lockIsOn()) unlock()
}

/** A start of the app always locks, whatever the delay. */
export async function lockAtStart() {
  const kept = storage.getSync('app_lock_password')
  if (typeof kept === 'string')
    await keepLock(storage.getSync('app_lock_status') === true, kept, Number(storage.getSync('user')?.id) || undefined)
  if (lockIsOn()) lock()
}

/** Seconds that one of the phone's own pickers may cover the app before that counts as being away. */
const PICKER_SECONDS = 300
let leftForPicker = false

export function lockOnHide() {
  if (globalData.isLocked || !lockIsOn()) return
  globalData.backgroundAt = clock.now().getTime()
  leftForPicker = globalData.isInternalAction
  if (getAppLockDelay() === 0 && !leftForPicker) lock()
}

export function lockOnShow() {
  const since = globalData.backgroundAt
  const delay = getAppLockDelay()
  const allowed = leftForPicker ? Math.max(delay, PICKER_SECONDS) : delay
  globalData.backgroundAt = 0
  globalData.isInternalAction = false
  if (globalData.isLocked) unlockIfOff()
  else if (lockIsOn() && since && delay >= 0 && clock.now().getTime() - since >= allowed * 1000) lock()
}
