import { watch } from 'vue'
import { drafts } from './shell/drafts'
import { topScreen } from './shell/router'
import { signedInUser } from './shell/storage'
import type { SelfSaving, TextKind } from './use/selfSaving'

/*
 * Sends finished texts that haven't reached the server, whenever there is a new chance. Only the code for the kinds that are
 * waiting is loaded.
 */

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
  // The oldest texts are sent first.
  for (const { key, draft } of waiting.reverse()) void sendFinished((await ways[kindIn(draft.place)]()) as SelfSaving<object>, key)
}

// Signing in ends with another screen.
watch(() => topScreen.value && signedInUser()?.accessToken, sendFinishedTexts)
