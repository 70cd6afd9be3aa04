import { signedInUser } from '../app/shell/storage'
import { putOnPhone } from './putOnPhone'

/*
 * Only runs in the pages of `npm run dev`. Once the demo account is signed in, the phone gets the demo records of the books that
 * are stored on it.
 */

let lastSeen: number | undefined
setInterval(async () => {
  const id = signedInUser()?.id
  if (!id || id === lastSeen) return
  // This fails while the server restarts. The next round tries again.
  const reply = await fetch('/prod-api/demoPhone')
  if (!reply.ok) return
  lastSeen = id
  const { userId, books } = await reply.json()
  if (userId === id) await putOnPhone(books)
}, 500)
