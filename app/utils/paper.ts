import { computed, ref } from 'vue'
import { isDark, mixed, standingOut } from '@model/colour'
import { storage } from '@/shell/storage'
import { pageBg } from './theme'

const chosen = ref(storage.getSync('memo_editor_background'))

/** The paper of all memos; the theme's page until one is chosen. */
export const paper = computed({
  get: () => chosen.value || pageBg.value || '#FFFFFF',
  set(colour) {
    chosen.value = colour
    storage.setSync('memo_editor_background', colour)
  },
})
export const inkOn = (ground: string, darkInk = '#3C4A3E') => (isDark(ground) ? '#F4F6F5' : darkInk)

/** Paper and ink for a whole screen, its bar too. */
export function lookOf(ground: string, darkInk?: string) {
  const ink = standingOut(inkOn(ground, darkInk), ground, 5.8)
  return { background: ground, color: ink, '--on-page': ink, '--on-page-2': standingOut(mixed(ink, ground, 0.18), ground, 4.6) }
}
