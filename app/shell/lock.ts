import { clock } from './clock'
import { events } from './events'
import { globalData } from './globalData'
import { pinRecord, storeLockPin } from './pin'
import { storage } from './storage'

/* The app's lock. It covers all screens, and stays until the right PIN is typed, whatever happens below it. */

export const lockIsOn = () => storage.getSync('app_lock_status') === true && !!pinRecord()

/** How many seconds the app can be in the background before it locks. With -1 it only locks when it starts. */
export const getAppLockDelay = () => Number(storage.getSync('app_lock_delay')) || 0

/**
 * Stores a lock on this phone, either from the account that has signed in or because the user has just set one. Without a PIN
 * there is no lock.
 */
export async function keepLock(isOn: boolean, pin = '', userId?: number) {
  if (pin) await storeLockPin(pin, userId)
  else storage.removeSync('app_lock_password')
  storage.setSync('app_lock_status', isOn)
  unlockIfOff()
}

function lock() {
  try {
    events.emit('app-lock-before-show')
    // This also closes the keyboard.
    ;(document.activeElement as HTMLElement | null)?.blur()
  } finally {
    globalData.isLocked = true
  }
}

export function unlock() {
  globalData.isLocked = false
  globalData.backgroundAt = 0
}

/** If the lock was switched off, perhaps in another window, there is no PIN that could open it. */
export function unlockIfOff() {
  if (globalData.isLocked && !lockIsOn()) unlock()
}

/** The app always locks when it starts, whatever the delay. */
export async function lockAtStart() {
  const kept = storage.getSync('app_lock_password')
  if (typeof kept === 'string')
    await keepLock(storage.getSync('app_lock_status') === true, kept, Number(storage.getSync('user')?.id) || undefined)
  if (lockIsOn()) lock()
}

/** How many seconds one of the phone's own pickers may cover the app before it counts as being in the background. */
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
