import { removeDatabases } from '@/shell/database'
import { drafts } from '@/shell/drafts'
import { keepLock, lockIsOn } from '@/shell/lock'
import { pinRecord } from '@/shell/pin'
import { changeUser, storage } from '@/shell/storage'
import { $api } from './api'
import { isDone } from './requset'

/*
 * Cleans up after an account that was deleted on another phone. It leaves unsent texts behind, and a lock that no sign-in can
 * switch off. The lock isn't simply removed, because a user may delete the account for the very reason that the phone was lost.
 */

async function isDeleted(id: number): Promise<boolean> {
  const reply = await $api.accountExists({ id })
  return isDone(reply) && reply.data === false
}

export async function isLockOrphaned(): Promise<boolean> {
  const id = pinRecord()?.userId
  return !!id && lockIsOn() && (await isDeleted(id)) && pinRecord()?.userId === id
}

/** For a user who has typed the PIN. */
export async function dropLeftovers() {
  if (await isLockOrphaned()) await keepLock(false)
  for (const id of await drafts.owners()) if (await isDeleted(id)) await drafts.forget(id)
}

/** For a user who hasn't typed the PIN. The lock is removed together with everything that it protects on this phone. */
export async function startAfresh() {
  await removeDatabases()
  changeUser()
  storage.clearSync()
  location.replace('/')
}
