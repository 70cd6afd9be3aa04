import { GONE } from '@model/refusal'
import { type Ref, type ShallowRef, computed, nextTick, onBeforeMount, ref, shallowRef } from 'vue'
import { globalData } from '@/shell/globalData'
import { isTellingWhy, toast } from '@/shell/notice'
import type { User } from '@/shell/storage'
import { storage } from '@/shell/storage'
import { handsRest, shieldRows } from '@/shell/hands'
import { askToSignIn } from '@/shell/router'
import { writesSoFar } from '@/utils/api'
import { type Envelope, isDone, replyWith } from '@/utils/requset'
import { latestOnly } from './latestOnly'
import { useLoad } from './useLoad'
import { useScreen } from './useScreen'

export type PageState = 'loading' | 'ready' | 'failed'

/** What a screen's frame needs to know of a page. `useUserPage`, `usePeriodPage` and `useEditor` return it. */
export interface Page {
  state: Readonly<Ref<PageState>>
  message: Readonly<Ref<string>>
  retry: () => unknown
  reload?: () => unknown
  /** The page loads again by itself once the server can be reached, even if no failure is shown. */
  asksAgain?: true
}

/**
 * Waits until the screen has begun to slide in. Drawing the records earlier would delay the first frames, which show that the tap
 * has worked.
 */
const slideBegun = () => new Promise<void>((done) => requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(done))))
export const STALE = '刷新失败，看到的可能是旧内容'

/** Whether rows of a list would disappear or change places. Rows that are only added at the end don't move any. */
function movesRows(before: unknown, now: unknown): boolean {
  if (Object(before) !== before || (!Array.isArray(before) && 'id' in (before as object))) return false
  return Object.entries(before as object).some(([name, part]) => {
    const next = Object(now)[name]
    return Array.isArray(before) && Object(part).id ? part.id !== next?.id : movesRows(part, next)
  })
}

/** A screen closes within this time after the save that made the one below it reload. */
const CLOSING_MS = 3000

/**
 * A screen of the signed-in user. It loads its records before it is drawn, and again each time it is shown. Without `load` it
 * only knows who the user is. If nobody is signed in, the sign-in screen opens. Loaded records stay when a later load fails,
 * unless `isGone` says that another device has deleted the record.
 *
 * `ms` is how long the screen waits before it loads when the user comes back to it, while the screen above slides away and sends
 * what it saves on closing.
 */
export function useUserPage<T>(load: (user: User) => Promise<Envelope<T>> = async () => replyWith(undefined as never), ms = 200) {
  const { onShow, onHide, onRefresh, onUnload, isOnTop } = useScreen()
  const user = shallowRef<User>()
  const data = shallowRef() as ShallowRef<T | undefined>
  const state = ref<PageState>('loading')
  const message = ref('')
  const latest = latestOnly()
  let timer: ReturnType<typeof setTimeout> | undefined
  let isOpening = false
  /** When the records were reloaded after a save on the screen above, and how many writes there had been by then. */
  let readAhead: { at: number; writes: number } | undefined

  const movesShown = (reply: Envelope<T>, isForOthers: boolean) =>
    !isForOthers && state.value === 'ready' && isOnTop() && isDone(reply) && movesRows(data.value, reply.data)
  /** What the screen showed when the reply arrived. Undefined if the reply may lack what the screen has changed since the request. */
  let shown: T | undefined
  /** Rows don't move while the user's fingers are on them, unless other rows were requested. */
  async function read(asker: User, isForOthers: boolean) {
    const [writes, before] = [writesSoFar(), data.value]
    const [reply] = await Promise.all([load(asker), isOpening && ms && slideBegun()])
    shown = writes === writesSoFar() || data.value === before ? data.value : undefined
    if (movesShown(reply, isForOthers)) await handsRest()
    return reply
  }
  /**
   * Resolves with whether the newest request has succeeded. Earlier replies are dropped, because they may lack what was written
   * since.
   */
  const ask = (...how: Parameters<typeof answer>) => (newest = answer(...how))
  let newest: Promise<boolean>
  async function answer(failed = '', isForOthers = false): Promise<boolean> {
    const asker = user.value
    if (!asker) return false
    const arrived = begin()
    const reply = await latest(read(asker, isForOthers))
    if (!reply) return newest
    if (user.value?.id !== asker.id) return false
    // While the reply waited, the screen has changed its rows itself or loaded more of them.
    if (data.value !== shown && movesShown(reply, isForOthers)) return ask(failed, isForOthers)
    if (isDone(reply)) {
      const hasMoved = movesShown(reply, isForOthers)
      data.value = reply.data
      if (hasMoved) void nextTick(shieldRows)
      state.value = 'ready'
      if (!reply.isKept) arrived()
    } else if (state.value !== 'ready' || reply.msg === GONE) {
      state.value = 'failed'
      message.value = reply.msg
    } else if (failed && isOnTop() && !isTellingWhy()) toast(failed)
    return isDone(reply)
  }
  const { begin, isBehind } = useLoad(() => ask())
  /**
   * Loads the same rows again, after a write or when the user asks for it. It protects taps: rows don't move while the user's
   * fingers are on them, and can't be tapped for a moment after they have moved. If it fails, what the screen shows may be out of
   * date, and the user is told. Resolves with whether it has succeeded.
   */
  const reload = () => ask(STALE)
  /**
   * Loads other rows, for another search, category or period. The user is waiting for them, so they are shown at once and can be
   * tapped at once. Shows `failed` if that fails.
   */
  const refresh = (failed: string) => ask(failed, true)
  /** Tries again after a failure. */
  function retry() {
    state.value = 'loading'
    return reload()
  }

  // The request is sent while the screen is still being drawn. A screen that nobody sees yet loads when it is shown.
  onBeforeMount(() => {
    if (isOnTop() || document.hidden || globalData.isLocked) return
    user.value = storage.getSync('user')
    isOpening = true
    void ask()
  })
  onShow(() => {
    const isUnderWay = isOpening && isBehind() && state.value === 'loading'
    isOpening = false
    const before = user.value
    user.value = storage.getSync('user')
    // Tabs stay open after a sign-out, and the next user must not see the records of the last one.
    if (before && before.id !== user.value?.id) {
      data.value = undefined
      state.value = 'loading'
    }
    if (!user.value) return void askToSignIn()
    const isFresh = readAhead?.writes === writesSoFar() && Date.now() - readAhead.at < CLOSING_MS
    readAhead = undefined
    if (isUnderWay || isFresh) return
    clearTimeout(timer)
    if (ms && before) timer = setTimeout(ask, ms)
    else void ask()
  })
  onRefresh(async () => {
    const ahead = { at: Date.now(), writes: writesSoFar() }
    readAhead = ahead
    await ask()
    // If the load has failed, it is repeated when the screen is shown.
    if (isBehind() && readAhead === ahead) readAhead = undefined
  })
  onHide(() => clearTimeout(timer))
  onUnload(() => clearTimeout(timer))

  const isGone = computed(() => state.value === 'failed' && message.value === GONE)
  return { user, data, state, message, isGone, reload, refresh, retry, asksAgain: true as const }
}
