import { SIGN_IN } from '@/pages'
import { drafts } from '@/shell/drafts'
import { keepLock } from '@/shell/lock'
import { router } from '@/shell/router'
import { changeUser } from '@/shell/storage'
import { $api } from './api'

/** Signs the user out on this phone, and on the server if it can be reached. The app lock stays. */
export async function signOut() {
  void $api.signOut()
  changeUser()
  await router.replace(SIGN_IN)
}

/** Cleans up after the account was deleted on the server. Its lock is removed, too, because no sign-in could open it any more. */
export async function forgetAccount(userId: number) {
  changeUser()
  await Promise.all([keepLock(false), drafts.forget(userId)])
  await router.replace(SIGN_IN)
}
