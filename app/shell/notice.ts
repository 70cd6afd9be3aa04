import { shallowRef } from 'vue'
import type { Ring } from './keys'

export interface Toast {
  text: string
  icon?: 'success'
}

export const currentToast = shallowRef<Toast>()
let toastTimer: ReturnType<typeof setTimeout> | undefined

/** Shows a short text above everything. `hideLoading` doesn't remove it. */
export function toast(text: string, { icon, ms = 2000 }: { icon?: 'success'; ms?: number } = {}) {
  clearTimeout(toastTimer)
  currentToast.value = text ? { text, icon } : undefined
  toastTimer = setTimeout(() => (currentToast.value = undefined), ms)
}
export const toastDone = (text: string, ms?: number) => toast(text, { icon: 'success', ms })

/** Whether the user is reading why something has failed. What follows from that must not replace it. */
export const isTellingWhy = () => !!currentToast.value && !currentToast.value.icon

/** Reminders that the user hasn't closed yet, the newest last. */
export const unseenRings = shallowRef<Ring[]>([])

/** The loading text, of which there is only one. With `mask` the screen can't be tapped. */
export const currentLoading = shallowRef<{ text: string; mask: boolean }>()
export function showLoading(text = '加载中...', mask = false) {
  currentLoading.value = { text, mask }
}
export function hideLoading() {
  currentLoading.value = undefined
}
