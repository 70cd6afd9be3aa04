import { createApp } from 'vue'
import { dropPictures, keepPicture, keptPictureUrl } from '@/shell/keptPictures'
import { currentToast } from '@/shell/notice'
import { phoneStore } from '@/shell/phoneStore'
import type { LiveScreen } from '@/shell/router'
import { definePhoneStore, definePhoneStores } from '@/use/definePhoneStore'
import { screenKey } from '@/use/useScreen'
import { useTimer } from '@/use/useTimer'
import { useToday } from '@/use/useToday'

/* The smallest possible book that is only stored on the phone. It has one screen, which the test can use as `book`. */

const useGoals = definePhoneStore<string[]>('goals', [])
const useShelf = definePhoneStores<{ games: string[]; journal: string[] }>('shelf_', (_, value) => Array.isArray(value))
const screen = { params: {}, shows: new Set(), hides: new Set(), visible: true } as LiveScreen
const open = () => ({
  goals: useGoals(),
  /** It shows the games, and doesn't read the long journal. */
  shelf: useShelf('games'),
  timer: useTimer('run'),
  today: useToday(),
  ...{ screen, phoneStore, currentToast, keepPicture, keptPictureUrl, dropPictures },
})
export type Book = ReturnType<typeof open>

createApp({
  setup() {
    Object.assign(globalThis, { book: open() })
    return () => null
  },
})
  .provide(screenKey, screen)
  .mount(document.createElement('div'))
