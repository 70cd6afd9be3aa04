import { onMounted, ref, shallowReactive, useTemplateRef } from 'vue'
import Modal from '@/components/sheets/Modal.vue'
import type CuEditor from '@/components/cu-editor/CuEditor.vue'
import type { Content } from '@/components/cu-editor/document'
import { ask } from '@/shell/dialogs'
import { events } from '@/shell/events'
import { toast } from '@/shell/notice'
import { askToSignIn, router } from '@/shell/router'
import { signedInUser } from '@/shell/storage'
import { isDone } from '@/utils/requset'
import { useScreen } from './useScreen'
import type { PageState } from './useUserPage'
import { type TextBook, type Written, Writing } from './writing'

const DRAFT_QUESTION = {
  title: '发现未保存草稿',
  text: '上次编辑的内容尚未同步，是否恢复？',
  confirm: '恢复',
  cancel: '忽略',
  steady: true,
}
const SLIDE_MS = 300

/**
 * The life of a screen on which a text is written: its record is read, a draft offered, and whatever ends or
 * covers the screen finds the text kept. The screen's editor is its template's `editor`; `form` holds what
 * belongs to the text beside its content, and the screen calls `changed` after it has changed any of it.
 */
export function useWriting<T extends Written>(book: TextBook<T>, start: Omit<T, 'content'>, onSaved = () => {}) {
  const { query, onShow, onHide, onUnload, isOnTop } = useScreen()
  const writing = new Writing(book, signedInUser()?.id ?? 0, Number(query.id) || 0, onSaved)
  const editor = useTemplateRef<InstanceType<typeof CuEditor>>('editor')
  const form = shallowReactive({ ...start }) as { -readonly [F in keyof typeof start]: (typeof start)[F] }
  const state = ref<PageState>('loading')
  const message = ref('')
  let body: Content | undefined
  let isShowing = false

  /** What stands on the screen now; its HTML is made when it is asked for. */
  function current() {
    const written = body
    return {
      ...form,
      get content() {
        return written?.html ?? ''
      },
    } as T
  }
  function show(text: T) {
    isShowing = true
    for (const field of Object.keys(start) as (keyof typeof start)[]) form[field] = text[field]
    editor.value!.setValue(text.content)
    isShowing = false
  }
  function changed(content?: Content) {
    if (content) body = content
    if (state.value === 'ready' && !isShowing) writing.change(current())
  }

  /** Nothing can be typed over a record that couldn't be read. The user may leave during each of the waits. */
  async function load() {
    state.value = 'loading'
    await writing.takeOver()
    const reply = writing.id.value ? await book.read(writing.id.value) : undefined
    if (!editor.value) return
    if (reply && (!isDone(reply) || !reply.data)) {
      message.value = isDone(reply) ? '加载失败，请稍后重试' : reply.msg
      state.value = 'failed'
      return
    }
    if (reply) show(reply.data)
    writing.begin(current(), reply && String(reply.data.revision))
    const draft = await writing.findDraft(reply?.data)
    if (!editor.value) return
    state.value = 'ready'
    if (!draft) {
      // A new text waits for its first word, once the screen has slid in.
      if (!reply) setTimeout(() => isOnTop() && document.activeElement?.matches('body, h1') && editor.value?.focus(), SLIDE_MS)
      return
    }

    const isWanted = await ask<boolean>(Modal, DRAFT_QUESTION)
    if (!editor.value) return
    // Only its button throws a draft away. The back key leaves, and the draft waits for the next visit.
    if (isWanted === undefined) return router.back()
    if (!isWanted) return writing.dropDraft()
    show(draft)
    writing.restore(draft)
  }

  /** Shows the record as it is now, unless that would take away what was typed. */
  async function refresh() {
    if (state.value !== 'ready' || !writing.id.value) return
    await writing.rest()
    const reply = await book.read(writing.id.value)
    if (!editor.value || !isDone(reply) || writing.isDirty || writing.isSaved(reply.data)) return
    show(reply.data)
    writing.begin(current(), String(reply.data.revision))
  }

  function keep() {
    writing.keepDraft(true)
    if (!book.savesAtEnd) void writing.save()
  }
  const stopListening = events.on('app-lock-before-show', () => {
    editor.value?.prepareForAppLock()
    keep()
  })
  onMounted(load)
  onShow(() => signedInUser() || void askToSignIn())
  onHide(keep)
  onUnload(() => {
    stopListening()
    void writing.close().then((outcome) => {
      if (typeof outcome === 'object') toast(book.unsent)
      // This screen may have stopped an earlier one's sending, and not gone on with its text.
      else if (outcome === 'nothing') void Writing.sendFinished(book)
    })
  })

  return { writing, editor, form, state, message, load, refresh, changed }
}
