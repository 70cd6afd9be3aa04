import { shallowRef } from 'vue'
import { drafts } from '@/shell/drafts'
import { events } from '@/shell/events'
import type { MemoDraft } from '@/shell/keys'
import { signedInUser } from '@/shell/storage'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

export interface MemoText {
  title: string
  /** May be costly to read: made from the editor's document when it is needed. */
  readonly content: string
  typeId: number
}
const snapshot = ({ title, content, typeId }: MemoText) => JSON.stringify({ title, content, typeId })

/** Nothing to read in it: not a letter, not a picture. */
const isBlank = ({ title, content }: MemoText) => !/<img\s/i.test(content) && !`${title}${content.replace(/<[^>]*>|&nbsp;/g, '')}`.trim()

/** Runs something so long after the last call, but no later than `atLatest` after the first. */
function pause(run: () => void, after: number, atLatest: number) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let first = 0
  const stop = () => {
    clearTimeout(timer)
    first = 0
  }
  const end = () => {
    stop()
    run()
  }
  return {
    stop,
    restart(wait = after) {
      clearTimeout(timer)
      first ||= Date.now()
      timer = setTimeout(end, Math.max(0, Math.min(wait, first + atLatest - Date.now())))
    },
  }
}

export type Outcome = 'nothing' | 'refused' | 'saved' | { failed: string }

/** Memos whose screen closed before they were saved, by the key of their draft. */
const unfinished = new Map<string, Writing>()

/**
 * One memo on its way from the fingers to the server. A change is in a draft on the phone a moment later, and
 * on the server when the writing rests. One save runs at a time; what fails is tried again, also after the
 * screen has closed.
 */
export class Writing {
  /** 0 until the server has taken a new memo. */
  readonly id = shallowRef(0)
  private text: MemoText = { title: '', content: '', typeId: 0 }
  private saved = ''
  private sending: Promise<Outcome> | undefined
  private closed = false
  /** Another screen goes on with this memo. */
  private released = false
  private failures = 0
  private readonly draftTimer = pause(() => this.keepDraft(), 250, 1000)
  private readonly saveTimer = pause(() => void this.save(), 4000, 30_000)
  /** Names the text from its first letter on: the server never makes two memos of it. */
  private writingId = [...crypto.getRandomValues(new Uint32Array(3))].map((part) => part.toString(36)).join('')

  constructor(
    private readonly userId: number,
    id: number,
    private readonly onSaved: () => void,
  ) {
    this.id.value = id
  }

  private get draftKey() {
    return this.id.value ? (`memo_draft_${this.userId}_${this.id.value}` as const) : (`memo_draft_new_${this.userId}` as const)
  }

  /** Before the memo is loaded: an earlier screen's last save comes to its end, and what it couldn't send stays in its draft. */
  async takeOver() {
    const earlier = unfinished.get(this.draftKey)
    if (!earlier) return
    await Promise.race([earlier.sending, new Promise((done) => setTimeout(done, 3000))])
    earlier.release()
  }

  /** The text as the server holds it. */
  begin(text: MemoText) {
    this.text = text
    this.saved = snapshot(text)
  }

  /** What an earlier visit left unsent, when it says something else than the memo. */
  async findDraft(): Promise<MemoDraft | undefined> {
    const draft = await drafts.find(this.draftKey)
    if (draft && snapshot(draft) !== this.saved) return draft
    if (draft) this.dropDraft()
  }
  dropDraft() {
    drafts.drop(this.draftKey)
  }
  /** Goes on with a draft, under the name by which the server may know it already. */
  restore(draft: MemoDraft) {
    if (!this.id.value) this.writingId = draft.writingId
    this.change(draft)
  }

  change(text: MemoText) {
    this.text = text
    this.draftTimer.restart()
    this.saveTimer.restart()
  }

  get isDirty() {
    return snapshot(this.text) !== this.saved
  }

  keepDraft() {
    this.draftTimer.stop()
    if (!this.isDirty) return
    if (!this.id.value && isBlank(this.text)) return this.dropDraft()
    const { title, content, typeId } = this.text
    drafts.keep(this.draftKey, { title, content, typeId, writingId: this.writingId, updatedAt: Date.now() })
  }

  /** Sends what has changed, after the save that is under way. */
  save(): Promise<Outcome> {
    this.saveTimer.stop()
    const sending = (this.sending ?? Promise.resolve()).then(() => this.send())
    this.sending = sending
    return sending
  }

  /** Until no save is under way. */
  async rest() {
    await this.sending
  }

  private async send(): Promise<Outcome> {
    if (this.released || !this.isDirty) return 'nothing'
    const { id, userId, writingId, text } = this
    if (!id.value && isBlank(text)) return 'refused'
    // Another account may have signed in since; the text isn't his.
    if (signedInUser()?.id !== userId) return this.failed('登录失效', true)
    const { title, content, typeId } = text
    const reply = await $api.updateMemo({ userId, content, title, typeId, writingId, ...(id.value && { id: id.value }) })
    if (this.released) return 'nothing'
    if (!isDone(reply)) {
      const isRefused = String(reply.code) === '500'
      // Deleted elsewhere meanwhile: what is written here becomes a memo of its own.
      if (isRefused && id.value && reply.msg === '记录不存在') {
        this.dropDraft()
        id.value = 0
        return this.send()
      }
      return this.failed(reply.msg || '保存失败', !isRefused)
    }

    this.dropDraft()
    // The id alone, or a record that holds it.
    if (!id.value) id.value = Object(reply.data).id ?? reply.data
    this.saved = snapshot(text)
    this.failures = 0
    if (this.isDirty) {
      this.keepDraft()
      this.saveTimer.restart(this.closed ? 0 : undefined)
    } else {
      this.draftTimer.stop()
      this.dropDraft()
      if (this.closed) this.release()
      else this.onSaved()
    }
    events.emit('recordSaved', { kind: 'memo', id: id.value })
    return 'saved'
  }

  private failed(message: string, mayPass: boolean): Outcome {
    this.keepDraft()
    if (!this.closed) this.saveTimer.restart()
    else if (mayPass) this.saveTimer.restart(4000 * 2 ** this.failures++)
    return { failed: message }
  }

  /** The screen has gone; the text goes on until it has arrived. */
  close(): Promise<Outcome> {
    this.closed = true
    this.keepDraft()
    unfinished.set(this.draftKey, this)
    return this.save().finally(() => this.isDirty || this.release())
  }

  private release() {
    this.released = true
    this.draftTimer.stop()
    this.saveTimer.stop()
    for (const [key, writing] of unfinished) if (writing === this) unfinished.delete(key)
  }
}
