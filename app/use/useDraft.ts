import { layers } from '@/layers'
import { ask } from '@/shell/dialogs'
import { type Draft, type DraftKey, drafts } from '@/shell/drafts'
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

interface Options<S> {
  /** What is edited: the same form for the same record. */
  place: () => string
  /** Whether this form can show a draft that lies at another place. Unless told, only its own. */
  fits?: (draft: Draft<S>) => boolean
  /** Whether there is anything to keep. */
  isUnsaved: () => boolean
  state: () => S
  restore: (state: S) => void
  /** Whether to ask before what an earlier editor has left is shown: never, or also after a reload. Usually not after a reload. */
  asks?: 'never' | 'always'
  /** Whether a save is under way: what is left meanwhile is kept until that has succeeded. */
  isSending?: () => boolean
  /** For what saves itself: its draft is finished when the editor closes, and goes out from there. */
  send?: (key: DraftKey) => void
  /** It is finished with every letter: should the app end, it goes out at the next start. */
  isAlwaysFinished?: boolean
}

/**
 * The draft of one open editor: what is typed outlasts a reload and the end of the app, and goes with the editor. Call
 * `change` whenever something was typed, and `find` once the editor stands: it brings back what an earlier one has left.
 */
export function useDraft<S>(options: Options<S>) {
  const { place, isUnsaved, state, restore, asks, isSending = () => false, send, isAlwaysFinished = false } = options
  const fits = options.fits ?? ((draft) => draft.place === place())
  const { visit, onHide, onUnload, goBack } = useScreen()
  const userId = signedInUser()?.id ?? 0
  const key: DraftKey = `draft_${userId}_${newRequestId()}`
  drafts.hold(key)
  let isKept = false
  let isOver = false
  /** Whether the last copy has reached the disk. */
  let writing: Promise<boolean> = Promise.resolve(true)

  function keep(isClosing = false, isFinished = isAlwaysFinished, typedOn = visit) {
    timer.stop()
    const isWanted = isUnsaved()
    if (isWanted && isOver) return false
    if (isWanted) writing = drafts.keep(key, { place: place(), visit: typedOn, isFinished, state: state() }, isClosing)
    else if (isKept) drafts.drop(key)
    isKept = isWanted
    return isWanted
  }
  const timer = pause(() => keep(), 250, 1000)

  /** A new text that is finished goes its own way. A stored one that is still on its way goes on here. */
  const isOffered = (draft: Draft) => fits(draft as Draft<S>) && !(draft.isFinished && draft.place.endsWith(' 0'))
  /** Answers whether something was brought back. */
  async function find(): Promise<boolean> {
    const typed = asks !== 'always' && drafts.beforeReload(userId, visit, fits as (draft: Draft) => boolean)
    const found = typed || (await drafts.left(userId, isOffered))[0]
    if (!found) return false
    const { draft } = found
    if (!typed && !draft.isFinished && asks !== 'never' && (asks || draft.visit !== visit)) {
      const isWanted = await ask<boolean>(layers.modal, QUESTION)
      // Only its button throws a draft away. The back key leaves, and the draft waits for the next visit.
      if (isWanted === undefined) void goBack()
      if (isWanted === false) drafts.drop(found.key)
      if (!isWanted) return false
    }
    // Left again meanwhile.
    if (isOver) return false
    restore(draft.state as S)
    keep()
    // On a full phone the earlier copy is the only one.
    void writing.then((isWritten) => isWritten && drafts.drop(found.key))
    return true
  }

  onHide(() => keep(true))
  onUnload(() => {
    drafts.letGo(key)
    const isSignedIn = (signedInUser()?.id ?? 0) === userId
    // Whoever was signed out in between is offered it again, and whoever didn't wait for a save that fails.
    if (send || !isSignedIn || isSending()) {
      if (keep(true, !!send, send ? visit : '')) send?.(key)
    } else {
      timer.stop()
      drafts.drop(key)
    }
    isOver = true
  })
  return { key, change: timer.restart, keep: () => keep(), find }
}
