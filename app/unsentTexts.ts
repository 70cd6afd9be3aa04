import { watch } from 'vue'
import { drafts } from './shell/drafts'
import { topScreen } from './shell/router'
import { signedInUser } from './shell/storage'
import type { SelfSaving, TextKind } from './use/selfSaving'

/* Texts that were finished but haven't arrived go out whenever there is a new chance. Code is loaded for what waits alone. */

const ways: Record<TextKind, () => Promise<unknown>> = {
  diary: async () => (await import('./pages/diary/diarySaving')).diarySaving,
  memo: async () => (await import('./pages/memo/memoSaving')).memoSaving,
  address: async () => (await import('./pages/address/placeSaving')).placeSaving,
  expenseType: async () => (await import('./pages/billReimbursement/classes')).classSaving,
  space: async () => (await import('./pages/space/spaceSaving')).spaceSaving,
  planLog: async () => (await import('./pages/studyPlan/summarySaving')).summarySaving,
  menstrualRecords: async () => (await import('./pages/auntie/cycleSaving')).cycleSaving,
  serviceUser: async () => (await import('./pages/me/profileSaving')).profileSaving,
  matter: async () => (await import('./pages/tarbar/matterSaving')).matterSaving,
}

export async function sendFinishedTexts() {
  const userId = signedInUser()?.id
  const waiting = userId ? await drafts.left(userId, ({ isFinished }) => !!isFinished) : []
  if (!waiting.length) return
  const { kindIn, sendFinished } = await import('./use/selfSaving')
  // What was written first goes first.
  for (const { key, draft } of waiting.reverse()) void sendFinished((await ways[kindIn(draft.place)]()) as SelfSaving<object>, key)
}

// A sign-in ends with another screen.
watch(() => topScreen.value && signedInUser()?.accessToken, sendFinishedTexts)
