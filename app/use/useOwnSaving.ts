import { watch } from 'vue'
import { toast } from '@/shell/notice'
import type { useEditor } from './useEditor'
import { useScreen } from './useScreen'
import { type TextBook, Writing } from './writing'

/**
 * For an editor that saves as it closes. What was typed lies on the phone until the server has it: it stands here when the
 * editor is opened again, and what could be saved also goes out by itself at the next chance. `textOf` says what to save.
 */
export function useOwnSaving<F extends object>(
  page: Pick<ReturnType<typeof useEditor<F, { id: number }>>, 'id' | 'userId' | 'state' | 'changes' | 'loaded'>,
  form: F,
  book: TextBook<F>,
  textOf = (form: F) => form,
) {
  const { onHide, onUnload } = useScreen()
  const writing = new Writing(book, page.userId, page.id, () => {})
  const change = () => writing.change({ ...textOf(form) })

  async function begin() {
    if (page.state.value !== 'ready') return
    writing.begin(page.loaded())
    change()
    watch(form, change)
    await writing.takeOver()
    const draft = await writing.findDraft()
    if (!draft || writing.isDirty) return
    Object.assign(form, Object.fromEntries(book.fields.map((field) => [field, draft[field]])))
    writing.restore(draft)
  }
  watch(page.state, begin, { immediate: true })
  onHide(() => {
    writing.keepDraft(true)
    // A hidden app may never come back.
    if (document.hidden) void writing.save()
  })
  onUnload(async () => {
    const lack = Object.keys(page.changes()).length > 0 && book.lacks?.(form)
    const outcome = await writing.close()
    if (lack) toast(`${lack}，没有保存${typeof outcome === 'object' ? '，再次打开可继续填写' : ''}`)
    else if (typeof outcome === 'object') toast(book.unsent)
  })
  return writing
}
