import { GONE } from '@model/refusal'
import { type Ref, type ShallowRef, computed, onBeforeMount, ref, shallowRef } from 'vue'
import { events } from '@/shell/events'
import { globalData } from '@/shell/globalData'
import { toast } from '@/shell/notice'
import type { User } from '@/shell/storage'
import { storage } from '@/shell/storage'
import { handsRest } from '@/shell/hands'
import { askToSignIn } from '@/shell/router'
import { writesSoFar } from '@/utils/api'
import { type Envelope, isDone, replyWith } from '@/utils/requset'
import { latestOnly } from './latestOnly'
import { onReconnect } from './onReconnect'
import { useScreen } from './useScreen'

export type PageState = 'loading' | 'ready' | 'failed'

/** What a screen's frame needs of a page: `useUserPage`, `usePeriodPage` and `useEditor` answer it. */
export interface Page {
  state: Readonly<Ref<PageState>>
  message: Readonly<Ref<string>>
  retry: () => unknown
  reload?: () => unknown
  /** Once the server can be reached again it asks by itself, also where no failure shows. */
  asksAgain?: true
}

/** Drawing records would hold up the first frames of the slide, which answer the tap. */
const slideBegun = () => new Promise<void>((done) => requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(done))))
const STALE = '刷新失败，看到的可能是旧内容'

/** Whether rows of a list would leave or change places. Those that only follow at the end move nothing. */
function movesRows(before: unknown, now: unknown): boolean {
  if (Object(before) !== before || (!Array.isArray(before) && 'id' in (before as object))) return false
  return Object.entries(before as object).some(([name, part]) => {
    const next = Object(now)[name]
    return Array.isArray(before) && Object(part).id ? part.id !== next?.id : movesRows(part, next)
  })
}

/** A screen closes so soon after the save that had the one below it read anew. */
const CLOSING_MS = 3000

/**
 * A screen of the signed-in user: it asks for its records before it is drawn, and anew each time it is shown again; without
 * `load` it only knows who he is. Without a user record the sign-in opens. What was loaded stays when a later load fails,
 * unless its record `isGone`: another device has deleted it.
 *
 * `ms` is the wait on coming back, while the screen above slides away and what it saved on closing arrives: 400 where
 * a month calendar is drawn, 0 where told.
 */
export function useUserPage<T>(load: (user: User) => Promise<Envelope<T>> = async () => replyWith(undefined as never), ms = 200) {
  const { onShow, onHide, onRefresh, onUnload, isOnTop } = useScreen()
  const user = shallowRef<User>()
  const data = shallowRef() as ShallowRef<T | undefined>
  const state = ref<PageState>('loading')
  const message = ref('')
  const latest = latestOnly()
  let timer: ReturnType<typeof setTimeout> | undefined
  /** Asked for and not there yet. */
  let isWanted = false
  let isOpening = false
  /** Read for a save on the screen above: when, and after how many writes. */
  let readAhead: { at: number; writes: number } | undefined

  /** The rows stay where they are under the user's fingers, unless he has asked for other ones. */
  async function read(asker: User, isForOthers: boolean) {
    const [reply] = await Promise.all([load(asker), isOpening && ms && slideBegun()])
    const isInUse = !isForOthers && state.value === 'ready' && isOnTop()
    if (isInUse && isDone(reply) && movesRows(data.value, reply.data)) await handsRest()
    return reply
  }
  /** Ends with the answer to the newest question: earlier ones are dropped, and what was written before them isn't read anew yet. */
  const ask = (...how: Parameters<typeof answer>) => (newest = answer(...how))
  let newest: Promise<void> | undefined
  async function answer(failed = '', isForOthers = false): Promise<void> {
    const asker = user.value
    if (!asker) return
    isWanted = true
    const reply = await latest(read(asker, isForOthers))
    if (!reply) return newest
    if (user.value?.id !== asker.id) return
    if (isDone(reply)) {
      isWanted = false
      data.value = reply.data
      state.value = 'ready'
    } else if (state.value !== 'ready' || reply.msg === GONE) {
      state.value = 'failed'
      message.value = reply.msg
    } else if (failed) toast(failed)
  }
  /** After a write, or asked for by the user: what stays on the screen when this load fails may no longer be true, and he hears so. */
  const reload = () => ask(STALE)
  /** For other rows: another search, category or period. Says `failed` when they can't be had. */
  const refresh = (failed: string) => ask(failed, true)
  /** Asked again after a failure. */
  function retry() {
    state.value = 'loading'
    return reload()
  }

  // The reply travels while the screen is drawn. One that nobody sees yet asks when it is shown.
  onBeforeMount(() => {
    if (isOnTop() || document.hidden || globalData.isLocked) return
    user.value = storage.getSync('user')
    isOpening = true
    void ask()
  })
  onShow(() => {
    const isUnderWay = isOpening && isWanted && state.value === 'loading'
    isOpening = false
    const before = user.value
    user.value = storage.getSync('user')
    // Tabs outlive a sign-out: the next user must not see what the last one did.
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
    // It failed, and is asked for again when the screen is shown.
    if (isWanted && readAhead === ahead) readAhead = undefined
  })
  onHide(() => clearTimeout(timer))
  onUnload(() => clearTimeout(timer))
  // Another device has deleted what was tapped here.
  onUnload(events.on('recordGone', () => isOnTop() && void ask()))
  // Covered screens ask when they are shown.
  onReconnect(() => isWanted && isOnTop() && void ask())

  const isGone = computed(() => state.value === 'failed' && message.value === GONE)
  return { user, data, state, message, isGone, reload, refresh, retry, asksAgain: true as const }
}
