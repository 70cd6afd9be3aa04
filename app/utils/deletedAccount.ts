import { removeDatabases } from '@/shell/database'
import { drafts } from '@/shell/drafts'
import { keepLock, lockIsOn } from '@/shell/lock'
import { pinRecord } from '@/shell/pin'
import { changeUser, storage } from '@/shell/storage'
import { $api } from './api'
import { isDone } from './requset'

/*
 * What an account leaves here that was deleted on another phone: unsent texts, and a lock that no sign-in can switch off
 * any more. The lock doesn't just fall, since whoever has lost a phone may delete his account for that very reason.
 */

async function isDeleted(id: number): Promise<boolean> {
  const reply = await $api.accountExists({ id })
  return isDone(reply) && reply.data === false
}

export async function isLockOrphaned(): Promise<boolean> {
  const id = pinRecord()?.userId
  return !!id && lockIsOn() && (await isDeleted(id)) && pinRecord()?.userId === id
}

/** For one who has typed the PIN. */
export async function dropLeftovers() {
  if (await isLockOrphaned()) await keepLock(false)
  for (const id of await drafts.owners()) if (await isDeleted(id)) await drafts.forget(id)
}

/** For one who hasn't: the lock goes with all that it guards on this phone. */
export async function startAfresh() {
  await removeDatabases()
  changeUser()
  storage.clearSync()
  location.replace('/')
}
