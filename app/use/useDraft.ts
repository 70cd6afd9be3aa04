import { layers } from '@/layers'
import { ask } from '@/shell/dialogs'
import { type Draft, type DraftKey, type Found, drafts } from '@/shell/drafts'
import { router, topScreen } from '@/shell/router'
import { signedInUser } from '@/shell/storage'
import { newRequestId } from '@/utils/requestIds'
import { pause } from './pause'
import { useScreen } from './useScreen'

const QUESTION = {
  title: '发现未保存草稿',
  text: '上次编辑的内容尚未同步，是否恢复？',
  confirm: '恢复',
  cancel: '忽略',
  steady: true,
}
/**
 * Asks whether what an earlier visit has left is restored. Only the button discards it. The back key leaves the form, and it is
 * offered again on the next visit. If the sign-in has ended, its screen has already taken the place of the form.
 */
export async function askToRestore(visit: string) {
  const isWanted = await ask<boolean>(layers.modal, QUESTION)
  if (isWanted === undefined && topScreen.value?.key === visit) void router.leave()
  return isWanted
}

interface Options<S> {
  /** Identifies what is edited: it is the same for the same form and record. */
  place: () => string
  /** Whether this form can show a draft from another place. By default it only shows its own. */
  fits?: (draft: Draft<S>) => boolean
  /** Whether there is anything worth keeping. */
  isUnsaved: () => boolean
  state: () => S
  restore: (state: S) => void
  /** Whether to ask before the draft of an earlier visit is shown. By default the user is asked. 'always' asks after a reload, too. */
  asks?: () => boolean | 'always'
  /** Whether a save is running. The draft is kept until it has succeeded. */
  isSending?: () => boolean
  /** For a form that saves itself. Its draft is finished when the editor closes, and is then sent. */
  send?: (key: DraftKey) => void
  /** The draft counts as finished at all times, so that it is sent at the next start if the app is killed. */
  isAlwaysFinished?: boolean
}

/** If the browser's database doesn't answer, the form opens without the draft, which is offered again the next time. */
const LOOK_MS = 3000

/**
 * The draft of an open editor. What was typed survives a reload or the end of the app, and is deleted with the editor. Call
 * `change` whenever something was typed, and `find` once the editor is ready: it restores the draft of an earlier one.
 */
export function useDraft<S>(options: Options<S>) {
  const { place, isUnsaved, state, restore, asks = () => true, isSending = () => false, send, isAlwaysFinished = false } = options
  const fits = options.fits ?? ((draft) => draft.place === place())
  const { visit, onHide, onUnload } = useScreen()
  const userId = signedInUser()?.id ?? 0
  const key: DraftKey = `draft_${userId}_${newRequestId()}`
  drafts.hold(key)
  let isKept = false
  let isOver = false
  /** The restored draft that this one continues. It is deleted by the same write that stores this one. */
  let earlier: DraftKey | undefined

  function drop() {
    drafts.drop(key)
    if (earlier) drafts.drop(earlier)
    earlier = undefined
  }
  function keep(isClosing = false, isFinished = isAlwaysFinished, typedOn = visit) {
    timer.stop()
    const isWanted = isUnsaved()
    if (isWanted && isOver) return false
    if (isWanted) void drafts.keep(key, { place: place(), visit: typedOn, isFinished, state: state() }, { isClosing, earlier })
    else if (isKept || earlier) drop()
    isKept = isWanted
    return isWanted
  }
  const timer = pause(() => keep(), 250, 1000)

  /**
   * A finished new text isn't offered, since it is sent on its own. The draft of a stored record can be continued even while it
   * is being sent.
   */
  const isOffered = (draft: Draft) => fits(draft as Draft<S>) && !(draft.isFinished && draft.place.endsWith(' 0'))
  /** Returns whether a draft was restored. */
  async function find(): Promise<boolean> {
    const isAsked = asks()
    const typed = isAsked !== 'always' && drafts.beforeReload(userId, visit, fits as (draft: Draft) => boolean)
    const tooLate = new Promise<Found[]>((done) => setTimeout(done, LOOK_MS, []))
    const found = typed || (await Promise.race([drafts.left(userId, isOffered), tooLate]))[0]
    // The user may have left again in the meantime, and must not be asked on another screen.
    if (!found || isOver) return false
    const { draft } = found
    if (!typed && !draft.isFinished && isAsked && (isAsked === 'always' || draft.visit !== visit)) {
      const isWanted = await askToRestore(visit)
      if (isWanted === false) drafts.drop(found.key)
      if (!isWanted) return false
    }
    // The user has left again in the meantime.
    if (isOver) return false
    earlier = found.key
    restore(draft.state as S)
    keep()
    return true
  }

  onHide(() => keep(true))
  onUnload(() => {
    drafts.letGo(key)
    const isSignedIn = (signedInUser()?.id ?? 0) === userId
    // The draft is kept if the user was signed out in the meantime, or didn't wait for a save, which may still fail.
    if (send || !isSignedIn || isSending()) {
      if (keep(true, !!send, send ? visit : '')) send?.(key)
    } else {
      timer.stop()
      drop()
    }
    isOver = true
  })
  return { key, change: timer.restart, keep: () => keep(), find }
}
