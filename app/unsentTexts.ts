import { watch } from 'vue'
import { placeBook } from './pages/address/placeBook'
import { classBook } from './pages/billReimbursement/classes'
import { diaryBook } from './pages/diary/diaryBook'
import { memoBook } from './pages/memo/memoBook'
import { spaceBook } from './pages/space/spaceBook'
import { matterBook } from './pages/tarbar/matterBook'
import { whenReconnected } from './shell/connection'
import { topScreen } from './shell/router'
import { signedInUser } from './shell/storage'
import { Writing } from './use/writing'

/* Texts that were finished but haven't arrived go out whenever there is a new chance. */

export function sendFinishedTexts() {
  void Writing.sendFinished(diaryBook)
  void Writing.sendFinished(memoBook)
  void Writing.sendFinished(placeBook)
  void Writing.sendFinished(classBook)
  void Writing.sendFinished(spaceBook)
  void Writing.sendFinished(matterBook)
}

whenReconnected(sendFinishedTexts)
// A sign-in ends with another screen.
watch(() => topScreen.value && signedInUser()?.accessToken, sendFinishedTexts)
