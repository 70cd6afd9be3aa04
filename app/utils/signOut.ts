import { SIGN_IN } from '@/pages'
import { drafts } from '@/shell/drafts'
import { keepLock } from '@/shell/lock'
import { router } from '@/shell/router'
import { changeUser } from '@/shell/storage'
import { $api } from './api'

/** Ends the sign-in on this phone and, where it can be reached, on the server. The app lock stays. */
export async function signOut() {
  void $api.signOut()
  changeUser()
  await router.replace(SIGN_IN)
}

/** The account is gone from the server. Its lock goes too: no sign-in could open it any more. */
export async function forgetAccount(userId: number) {
  changeUser()
  await Promise.all([keepLock(false), drafts.forget(userId)])
  await router.replace(SIGN_IN)
}
