import { removeDatabases } from '@/shell/database'
import { keepLock, lockIsOn } from '@/shell/lock'
import { pinRecord } from '@/shell/pin'
import { storage } from '@/shell/storage'
import { $api } from './api'
import { isDone } from './requset'
import { clearWidgets } from './widgetAuth'

/*
 * The lock of an account that was deleted on another phone: no sign-in can switch it off any more. It doesn't just
 * fall, since whoever has lost a phone may delete his account for that very reason.
 */

export async function isLockOrphaned(): Promise<boolean> {
  const id = pinRecord()?.userId
  if (!id || !lockIsOn()) return false
  const reply = await $api.accountExists({ id })
  return isDone(reply) && reply.data === false && pinRecord()?.userId === id
}

/** For one who has typed the PIN. */
export async function dropOrphanedLock() {
  if (!(await isLockOrphaned())) return
  clearWidgets()
  await keepLock(false)
}

/** For one who hasn't: the lock goes with all that it guards on this phone. */
export async function startAfresh() {
  await removeDatabases()
  clearWidgets()
  storage.clearSync()
  location.replace('/')
}
