import type { SignedInUser } from '@model/account'
import { HOME } from '@/pages'
import { keepLock } from '@/shell/lock'
import { router } from '@/shell/router'
import { type Guest, changeUser } from '@/shell/storage'

/** A visitor without an account. `token` is only a placeholder that nothing reads. */
export const guestUser: Guest = {
  id: 'guest',
  name: '游客',
  avatar: '/static/logo.png',
  isGuest: true,
  token: import.meta.env.VITE_GUEST_TOKEN || 'guest_token',
}

/** Stores the signed-in user and the account's lock, and opens the home grid. */
export async function enter({ lockPassword, ...user }: SignedInUser) {
  await keepLock(Number(user.lockStatus) === 1, lockPassword, user.id)
  changeUser(user)
  await router.switchTab(HOME)
}

export async function enterAsGuest() {
  changeUser(guestUser)
  await router.switchTab(HOME)
}
