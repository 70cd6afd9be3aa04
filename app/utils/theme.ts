import { ref, watchEffect } from 'vue'
import { storage } from '@/shell/storage'

interface Theme {
  name: string
  /** Shown in the picker. */
  title: string
  description: string
  pageColor: string
  swatch: [string, string]
}

const themes: readonly Theme[] = [
  {
    name: 'day-theme',
    title: '日间模式',
    description: '明亮清晰，适合日间',
    pageColor: '#F5F6F8',
    swatch: ['#9BB59D', '#7A9A7C'],
  },
  {
    name: 'night-theme',
    title: '夜间模式',
    description: '深色护眼，适合夜间',
    pageColor: '#2A2A2A',
    swatch: ['#2C2C2C', '#1A1A1A'],
  },
  {
    name: 'jade-theme',
    title: '浅红模式',
    description: '温柔浅红，温馨舒适',
    pageColor: '#eea2a4',
    swatch: ['#F9D9DA', '#E8B4B5'],
  },
  {
    name: 'yellow-theme',
    title: '鹅黄模式',
    description: '暖黄色调，柔和护眼',
    pageColor: '#FFE451',
    swatch: ['#FFF4B9', '#F5E088'],
  },
  {
    name: 'green-theme',
    title: '绿柔模式',
    description: '自然绿意，清新养眼',
    pageColor: '#DFECD3',
    swatch: ['#DFECD3', '#B8D4A8'],
  },
  {
    name: 'purple-theme',
    title: '紫萦模式',
    description: '淡雅紫色，浪漫优雅',
    pageColor: '#EFE2EB',
    swatch: ['#EFE2EB', '#D4C1D4'],
  },
]

export const themeList = () => themes
export const systemThemeBg = (name: string) => themes.find((theme) => theme.name === name)?.pageColor ?? ''

const phone = matchMedia('(prefers-color-scheme: dark)')
/** The theme that the user has chosen, or else that of the phone. */
const themeOf = ({ matches: isDark }: Pick<MediaQueryList, 'matches'>) =>
  storage.getSync('themeType') || (isDark ? 'night-theme' : 'day-theme')

/** The current theme. `cueTheme` is its class name and `pageBg` the page colour. Every screen follows them. */
export const cueTheme = ref(themeOf(phone))
export const pageBg = ref(systemThemeBg(cueTheme.value))

export function cueGetTheme(name: string) {
  cueTheme.value = name
}
export function themeCache(name: string) {
  storage.setSync('themeType', name)
}
export function pageColorCache(color: string) {
  pageBg.value = color
  storage.setSync('pageColor', color)
}
export const getSystemBg = () => pageColorCache(systemThemeBg(cueTheme.value))

/** Switches to a theme and stores it. */
export function changeTheme(name: string) {
  cueGetTheme(name)
  themeCache(name)
  getSystemBg()
}

/** Runs each time a screen is shown. */
export function applyTheme() {
  const stored = storage.getSync('themeType')
  if (stored) cueGetTheme(stored)
  if (storage.getSync('pageColor')) getSystemBg()
}

/** When the phone switches to dark mode, the night theme is used until the next screen is shown. */
export function followSystem() {
  phone.addEventListener('change', (now) => {
    cueGetTheme(now.matches ? 'night-theme' : themeOf(now))
    // The light text of the night theme couldn't be read on a light page. Only the user's own choice is stored.
    pageBg.value = systemThemeBg(cueTheme.value)
  })
  const meta = document.querySelector('meta[name="theme-color"]')
  watchEffect(() => {
    meta?.setAttribute('content', pageBg.value)
    document.documentElement.style.setProperty('--page', pageBg.value)
  })
}
