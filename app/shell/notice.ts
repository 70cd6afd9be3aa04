import { shallowRef } from 'vue'

export interface Toast {
  text: string
  icon?: 'success'
}

export const currentToast = shallowRef<Toast>()
let toastTimer: ReturnType<typeof setTimeout> | undefined

/** A short text above everything. Hiding the loading text never removes it. */
export function toast(text: string, { icon, ms = 2000 }: { icon?: 'success'; ms?: number } = {}) {
  clearTimeout(toastTimer)
  currentToast.value = text ? { text, icon } : undefined
  toastTimer = setTimeout(() => (currentToast.value = undefined), ms)
}
export const toastDone = (text: string, ms?: number) => toast(text, { icon: 'success', ms })

/** Reminders that nobody has closed yet, the newest last. */
export const unseenRings = shallowRef<string[]>([])

/** The one loading text of the app; a masked one keeps taps away from the screen. */
export const currentLoading = shallowRef<{ text: string; mask: boolean }>()
export function showLoading(text = '加载中...', mask = false) {
  currentLoading.value = { text, mask }
}
export function hideLoading() {
  currentLoading.value = undefined
}
