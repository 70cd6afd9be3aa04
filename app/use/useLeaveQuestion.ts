import { onBeforeUnmount } from 'vue'
import { addHolder } from '@/shell/backKey'
import { modal } from '@/shell/dialogs'
import { type LiveScreen, router } from '@/shell/router'

const UNSAVED = { title: '还没有保存', text: '离开后，刚才填写的内容会丢失', cancel: '继续编辑', confirm: '离开', danger: true }
const SAVING = { title: '正在保存', text: '还没有保存完。现在离开，要到列表里看看是否已经保存', cancel: '继续等待', confirm: '离开' }

/** Whether what was typed may be lost, or what else the text names. */
export const mayDrop = (text = UNSAVED.text) => modal({ ...UNSAVED, text })
/** Whether the user will look by himself what became of a save. The question ends with the save. */
export const mayLeaveSaving = (isSaving: () => boolean) => modal(SAVING, () => !isSaving())

/** Whoever leaves a screen with unsaved contents is asked first, below all its sheets; while a save is under way he hears that. */
export function useLeaveQuestion({ key, unsaved, isSaving }: LiveScreen) {
  let isLeaving = false
  /** What was typed, or what else is named. */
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
