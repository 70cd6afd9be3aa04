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
/** A server that doesn't answer keeps nobody from beginning a text. */
const ORPHANS_MS = 1000

/**
 * The life of a screen on which a text is written: its record is read, a draft offered, and whatever ends or
 * covers the screen finds the text kept. The screen's editor is its template's `editor`; `form` holds what
 * belongs to the text beside its content, and the screen calls `changed` after it has changed any of it.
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
    /** What stands on the screen: read from there, and shown there. Its HTML is made when it is asked for. */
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

  /** Nothing can be typed over a record that couldn't be read. The user may leave during each of the waits. */
  async function load() {
    state.value = 'loading'
    const reply = id.value || asked ? await selfSaving.read(id.value || asked) : undefined
    if (!editor.value) return
    if (reply && (!isDone(reply) || !reply.data)) {
      message.value = isDone(reply) ? '加载失败，请稍后重试' : reply.msg
      state.value = 'failed'
      return
    }
    if (!reply) await Promise.race([freeOrphans(selfSaving, userId), new Promise((done) => setTimeout(done, ORPHANS_MS))])
    const isFound = await begin(reply?.data)
    if (!editor.value) return
    state.value = 'ready'
    // A new text waits for its first word, once the screen has slid in.
    if (!reply && !isFound) setTimeout(() => isOnTop() && document.activeElement?.matches('body, h1') && editor.value?.focus(), SLIDE_MS)
  }

  /** Shows the record as it is now; what is typed here stays. */
  async function refresh() {
    if (state.value !== 'ready' || !id.value) return
    await restOf(selfSaving)
    const reply = await selfSaving.read(id.value)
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
