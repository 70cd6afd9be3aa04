import { SIGN_IN } from '@/pages'
import { keepLock } from '@/shell/lock'
import { router } from '@/shell/router'
import { changeUser, storage } from '@/shell/storage'
import { $api } from './api'
import { clearWidgets } from './widgetAuth'

/** Ends the sign-in on this phone and, where it can be reached, on the server. The app lock stays. */
export async function signOut() {
  void $api.signOut()
  clearWidgets()
  changeUser()
  for (const key of ['listMainScore', 'loveTime', 'modeltips'] as const) storage.removeSync(key)
  await router.replace(SIGN_IN)
}

/** The account is gone from the server. Its lock goes too: no sign-in could open it any more. */
export async function forgetAccount() {
  clearWidgets()
  changeUser()
  await keepLock(false)
  await router.replace(SIGN_IN)
}
