import { SIGN_IN } from '@/pages'
import { keepLock } from '@/shell/lock'
import { router } from '@/shell/router'
import { changeUser, storage } from '@/shell/storage'
import { $api } from './api'
import { clearWidgets } from './widgetAuth'

/** What books remember of their user without his id. The next one shall not read his child's name. */
const OF_THE_USER = ['listMainScore', 'loveTime', 'modeltips', 'grade_selected_person_id', 'grade_selected_person_name'] as const

/** Ends the sign-in on this phone and, where it can be reached, on the server. The app lock stays. */
export async function signOut() {
  void $api.signOut()
  clearWidgets()
  changeUser()
  OF_THE_USER.forEach(storage.removeSync)
  await router.replace(SIGN_IN)
}

/** The account is gone from the server. Its lock goes too: no sign-in could open it any more. */
export async function forgetAccount() {
  clearWidgets()
  changeUser()
  await keepLock(false)
  await router.replace(SIGN_IN)
}
