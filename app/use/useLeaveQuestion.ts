import { onBeforeUnmount } from 'vue'
import { addHolder } from '@/shell/backKey'
import { modal } from '@/shell/dialogs'
import { type LiveScreen, router } from '@/shell/router'

const UNSAVED = { title: '还没有保存', text: '离开后，刚才填写的内容会丢失', cancel: '继续编辑', confirm: '离开', danger: true }
const SAVING = { title: '正在保存', text: '还没有保存完。现在离开，要到列表里看看是否已经保存', cancel: '继续等待', confirm: '离开' }

/** Asks whether what was typed may be lost, or whatever else the text names. */
export const mayDrop = (text = UNSAVED.text) => modal({ ...UNSAVED, text })
/** Asks whether to leave while a save is running. The question closes when the save ends. */
export const mayLeaveSaving = (isSaving: () => boolean) => modal(SAVING, () => !isSaving())

/** Asks before the user leaves a screen with unsaved changes or a running save. The back key closes the screen's sheets first. */
export function useLeaveQuestion({ key, unsaved, isSaving }: LiveScreen) {
  let isLeaving = false
  /** Whether something would be lost, or a text that names it. */
  function lost() {
    const all = [...unsaved].map((isUnsaved) => isUnsaved())
    return all.includes(true) || all.find(Boolean)
  }
  async function leave() {
    const what = lost()
    const question = isSaving.value ? mayLeaveSaving(() => isSaving.value) : mayDrop(typeof what === 'string' ? what : undefined)
    if (!(await question)) return
    isLeaving = true
    await router.back()
  }
  const isHeld = () => !isLeaving && (isSaving.value || !!lost())
  onBeforeUnmount(addHolder({ close: leave, isHeld, screen: key }))
}
