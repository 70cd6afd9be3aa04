import { computed, onMounted, ref, shallowReactive, useTemplateRef } from 'vue'
import type CuEditor from '@/components/cu-editor/CuEditor.vue'
import type { Content } from '@/components/cu-editor/document'
import { events } from '@/shell/events'
import { askToSignIn } from '@/shell/router'
import { signedInUser } from '@/shell/storage'
import { isDone } from '@/utils/requset'
import { type Outcome, type SelfSavingText, freeOrphans, restOf } from './selfSaving'
import { pause } from './pause'
import { useForm } from './useForm'
import { useScreen } from './useScreen'
import type { PageState } from './useUserPage'

interface Written {
  readonly content: string
}
const SLIDE_MS = 300
/** If the server is slow, the user doesn't have to wait longer than this to begin a text. */
const ORPHANS_MS = 1000

/**
 * A screen on which a text is written. It loads the record, offers a draft, and keeps the text when the screen is covered or
 * closed. The screen's template needs an editor with the ref `editor`. `form` holds the text's other fields, and the screen calls
 * `changed` after it has changed any of them.
 */
export function useWriting<T extends Written>(selfSaving: SelfSavingText<T>, start: Omit<T, 'content'>, onSaved = () => {}) {
  const { query, onShow, onHide, onUnload, isOnTop } = useScreen()
  const userId = signedInUser()?.id ?? 0
  const editor = useTemplateRef<InstanceType<typeof CuEditor>>('editor')
  const state = ref<PageState>('loading')
  const message = ref('')
  let body: Content | undefined
  let isShowing = false

  const form = shallowReactive({
    ...start,
    /** The text in the editor, which is read and set here. Its HTML is only made when it is needed. */
    get content() {
      return body?.html ?? ''
    },
    set content(html) {
      isShowing = true
      editor.value?.setValue(html)
      isShowing = false
    },
  }) as { -readonly [F in keyof T]: T[F] }

  const asked = Number(query.id) || 0
  const {
    edit,
    begin,
    changed: typed,
    keepDraft,
    sendText,
  } = useForm<T>(selfSaving.kind, form, { selfSaving, awaited: asked, asks: 'always' })
  const id = computed(() => edit.record.value?.id ?? 0)

  async function save(): Promise<Outcome> {
    timer.stop()
    const outcome = await sendText()
    if (outcome === 'saved') onSaved()
    if (edit.isChanged && selfSaving.savesWhileTyped && editor.value) timer.restart()
    return outcome
  }
  const timer = pause(() => void save(), 4000, 30_000)

  function changed(content?: Content) {
    if (content) body = content
    if (state.value !== 'ready' || isShowing) return
    typed()
    if (selfSaving.savesWhileTyped) timer.restart()
  }

  /** The text that was typed in the last editor may still be on its way to the server. */
  const read = (id: number) => restOf(selfSaving).then(() => selfSaving.read(id))

  /** If a record can't be loaded, nothing can be typed over it. The user may leave during each of the waits. */
  async function load() {
    state.value = 'loading'
    const reply = id.value || asked ? await read(id.value || asked) : undefined
    // After a lost connection, two requests may be under way. Only the first record that arrives is used.
    if (!editor.value || edit.record.value) return
    if (reply && (!isDone(reply) || !reply.data)) {
      message.value = isDone(reply) ? '加载失败，请稍后重试' : reply.msg
      state.value = 'failed'
      return
    }
    if (!reply) await Promise.race([freeOrphans(selfSaving, userId), new Promise((done) => setTimeout(done, ORPHANS_MS))])
    const isFound = await begin(reply?.data)
    if (!editor.value) return
    state.value = 'ready'
    // In a new text the cursor is placed once the screen has slid in.
    if (!reply && !isFound) setTimeout(() => isOnTop() && document.activeElement?.matches('body, h1') && editor.value?.focus(), SLIDE_MS)
  }

  /** Shows the current record, unless something was typed here. */
  async function refresh() {
    if (state.value !== 'ready' || !id.value) return
    const reply = await read(id.value)
    if (!editor.value || !isDone(reply) || reply.data.revision === edit.record.value?.revision) return
    if (!edit.isChanged) edit.fill(reply.data)
  }

  const keep = () => void (selfSaving.savesWhileTyped ? save() : keepDraft())
  const stopListening = events.on('app-lock-before-show', () => {
    editor.value?.prepareForAppLock()
    keep()
  })
  onMounted(load)
  onShow(() => signedInUser() || void askToSignIn())
  onHide(keep)
  onUnload(() => {
    stopListening()
    timer.stop()
  })

  return { id, save, editor, form, state, message, load, refresh, changed }
}
