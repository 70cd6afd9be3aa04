import { watch } from 'vue'
import { drafts } from './shell/drafts'
import { topScreen } from './shell/router'
import { signedInUser } from './shell/storage'
import type { SelfSaving, TextKind } from './use/outbox'

/* Texts that were finished but haven't arrived go out whenever there is a new chance. Code is loaded for what waits alone. */

const books: Record<TextKind, () => Promise<unknown>> = {
  diary: async () => (await import('./pages/diary/diaryBook')).diaryBook,
  memo: async () => (await import('./pages/memo/memoBook')).memoBook,
  address: async () => (await import('./pages/address/placeBook')).placeBook,
  expenseType: async () => (await import('./pages/billReimbursement/classes')).classBook,
  space: async () => (await import('./pages/space/spaceBook')).spaceBook,
  planLog: async () => (await import('./pages/studyPlan/summaryBook')).summaryBook,
  menstrualRecords: async () => (await import('./pages/auntie/cycleBook')).cycleBook,
  serviceUser: async () => (await import('./pages/me/profileBook')).profileBook,
  matter: async () => (await import('./pages/tarbar/matterBook')).matterBook,
}

export async function sendFinishedTexts() {
  const userId = signedInUser()?.id
  const waiting = userId ? await drafts.left(userId, ({ isFinished }) => !!isFinished) : []
  if (!waiting.length) return
  const { kindIn, sendFinished } = await import('./use/outbox')
  for (const kind of new Set(waiting.map(({ draft }) => kindIn(draft.place))))
    void sendFinished((await books[kind]()) as SelfSaving<object>)
}

// A sign-in ends with another screen.
watch(() => topScreen.value && signedInUser()?.accessToken, sendFinishedTexts)
