import { computed, ref } from 'vue'
import { isDark, mixed, standingOut } from '@model/colour'
import { storage } from '@/shell/storage'
import { pageBg } from './theme'

const chosen = ref(storage.getSync('memo_editor_background'))

/** The background of all memos. Until the user has chosen one, it is the page colour of the theme. */
export const paper = computed({
  get: () => chosen.value || pageBg.value || '#FFFFFF',
  set(colour) {
    chosen.value = colour
    storage.setSync('memo_editor_background', colour)
  },
})
export const inkOnPaper = (ground: string, darkInk = '#3C4A3E') => (isDark(ground) ? '#F4F6F5' : darkInk)

/** The background and text colours for a whole screen, including its bar. */
export function lookOf(ground: string, darkInk?: string) {
  const ink = standingOut(inkOnPaper(ground, darkInk), ground, 5.8)
  return { background: ground, color: ink, '--on-page': ink, '--on-page-2': standingOut(mixed(ink, ground, 0.18), ground, 4.6) }
}
