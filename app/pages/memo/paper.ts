import { computed, ref } from 'vue'
import { isDark } from '@/common/colour'
import { storage } from '@/shell/storage'
import { pageBg } from '@/utils/theme'

export const papers = [
  { name: '纯白', colour: '#FFFFFF' },
  { name: '柔灰', colour: '#F3F5F4' },
  { name: '护眼绿', colour: '#EEF5EE' },
  { name: '暖黄', colour: '#FFF8E7' },
  { name: '雾粉', colour: '#FAF0F2' },
  { name: '浅蓝', colour: '#EEF4FA' },
  { name: '深色', colour: '#2C302E' },
] as const

const chosen = ref(storage.getSync('memo_editor_background'))

/** The paper of all memos; the theme's page until one is chosen. */
export const paper = computed({
  get: () => chosen.value || pageBg.value || '#FFFFFF',
  set(colour) {
    chosen.value = colour
    storage.setSync('memo_editor_background', colour)
  },
})
export const inkOn = (colour: string) => (isDark(colour) ? '#F4F6F5' : '#3C4A3E')

/** Paper and ink for a whole screen, its bar too. */
export const paperStyle = computed(() => {
  const ink = inkOn(paper.value)
  return { background: paper.value, color: ink, '--on-page': ink }
})
