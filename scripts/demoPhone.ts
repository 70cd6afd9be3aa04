import { signedInUser } from '../app/shell/storage'
import { putOnPhone } from './putOnPhone'

/* Runs in the pages of `npm run dev` only: once the demo account is signed in, the phone gets the books that live on it. */

let lastSeen: number | undefined
setInterval(async () => {
  const id = signedInUser()?.id
  if (!id || id === lastSeen) return
  // It fails while the server restarts; the next round asks again.
  const reply = await fetch('/prod-api/demoPhone')
  if (!reply.ok) return
  lastSeen = id
  const { userId, books } = await reply.json()
  if (userId === id) await putOnPhone(books)
}, 500)
