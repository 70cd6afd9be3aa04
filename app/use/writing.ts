import { clamp } from '@model/decimal'
import { type Editable, valueOf } from '@model/edit'
import { GONE } from '@model/refusal'
import { shallowRef } from 'vue'
import { draftTime, drafts } from '@/shell/drafts'
import { events } from '@/shell/events'
import type { DraftKind, TextDraft } from '@/shell/keys'
import { signedInUser } from '@/shell/storage'
import { newRequestId } from '@/utils/requestNames'
import { type Envelope, isDone } from '@/utils/requset'

/** `content` may be costly to read: made from the editor's document when it is needed. */
export interface Written {
  readonly content: string
}
/** How a record book writes its texts. */
export interface TextBook<T extends object> {
  kind: DraftKind
  /** What makes up a text. */
  fields: readonly (keyof T & string)[]
  /** Tells which of them are one value. */
  record?: Editable
  /** Nothing to read in it: a new text that is blank isn't kept. */
  isBlank: (text: T) => boolean
  read: (id: number) => Promise<Envelope<T & { revision?: number }>>
  /** Why it can't be saved as it is: it waits in its draft until it is opened again. */
  lacks?: (text: T) => string | false
  /** Of a stored text only the fields that were changed here. */
  send: (
    text: Partial<T> & { userId: number; writingId: string; requestId: string; base?: string; id?: number },
  ) => Promise<Envelope<number>>
  /** Said on the screen below when the last save has failed. */
  unsent: string
  /** A stored text is never made blank: what stood there stays. */
  keepsStored?: boolean
  /** The one save comes when the screen closes; until then the text is in its draft. */
  savesAtEnd?: boolean
}

/** Whether HTML holds neither a letter nor a picture. */
export const isBlankHtml = (html: string) => !/<img\s/i.test(html) && !html.replace(/<[^>]*>|&nbsp;/g, '').trim()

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
      timer = setTimeout(end, clamp(first + atLatest - Date.now(), 0, wait))
    },
  }
}

type Outcome = 'nothing' | 'refused' | 'saved' | { failed: string }

type DraftKey = `${DraftKind}_draft_${string}`

/** The texts that are being written or are on their way; nobody else touches their drafts. */
const underWay = new Set<Pick<Writing<object>, 'kind' | 'userId' | 'draftKey' | 'closed' | 'sending' | 'save' | 'release'>>()
const holderOf = (key: DraftKey) => [...underWay].find(({ draftKey }) => draftKey === key)

/**
 * One text on its way from the fingers to the server. A change is in a draft on the phone a moment later, and
 * on the server when the writing rests. One save runs at a time; what fails is tried again, also after the
 * screen has closed.
 */
export class Writing<T extends object> {
  /** 0 until the server has taken a new text. */
  readonly id = shallowRef(0)
  private text: T | undefined
  /** As far as it is known: of a text that goes on without its record, what wasn't changed here. */
  private saved: Partial<T> | undefined
  private base: string | undefined
  sending: Promise<Outcome> | undefined
  closed = false
  /** The writer is done, and the server hasn't refused it. */
  private isFinished = false
  /** Another screen goes on with this text. */
  private released = false
  private failures = 0
  /** The draft is this writing's own, not one that an earlier visit left and nobody has decided on. */
  private ownsDraft = false
  private readonly draftTimer = pause(() => this.keepDraft(), 250, 1000)
  private readonly saveTimer = pause(() => void this.save(), 4000, 30_000)
  /** Names the text from its first letter on: the server never makes two records of it. */
  private writingId = [...crypto.getRandomValues(new Uint32Array(3))].map((part) => part.toString(36)).join('')
  /** Names the save of the text as it stands: should its reply get lost, it is answered again and not done again. */
  private requestId = newRequestId()
  /** Where its draft lies until it has an id. Each new text has a draft of its own. */
  private newKey: DraftKey

  constructor(
    private readonly book: TextBook<T>,
    readonly userId: number,
    id: number,
    private readonly onSaved: () => void,
  ) {
    this.id.value = id
    this.newKey = `${book.kind}_draft_new_${userId}_${this.writingId}`
    underWay.add(this)
  }

  /** Sends the signed-in user's finished texts, also those that an earlier run of the app has left. */
  static async sendFinished<T extends object>(book: TextBook<T>) {
    const userId = signedInUser()?.id
    if (!userId) return
    const starts: DraftKey[] = [`${book.kind}_draft_new_${userId}`, `${book.kind}_draft_${userId}`]
    for (const start of starts)
      for (const { key } of (await drafts.under(start)).reverse()) {
        // Read again: it may have arrived while the one before it was sent.
        const draft = await drafts.find(key)
        if (!draft?.isFinished) continue
        const holder = holderOf(key)
        if (holder) await (holder.closed && holder.save())
        else {
          const writing = new Writing(book, userId, draft.id ?? 0, () => {})
          if (!draft.id) writing.newKey = key
          writing.restore(draft as T & TextDraft)
          await writing.close()
        }
      }
  }

  /** The account was deleted: its texts go, also those that are on their way. */
  static async forget(userId: number) {
    for (const writing of underWay) if (writing.userId === userId) writing.release()
    await drafts.forget(userId)
  }

  /** Until no closed text of the book is being sent; answers whether one couldn't be. */
  static async rest<T extends object>({ kind }: TextBook<T>) {
    const outcomes = await Promise.all([...underWay].filter((one) => one.kind === kind && one.closed).map(({ sending }) => sending))
    return outcomes.some((outcome) => typeof outcome === 'object')
  }

  get kind() {
    return this.book.kind
  }
  get draftKey(): DraftKey {
    return this.id.value ? `${this.book.kind}_draft_${this.userId}_${this.id.value}` : this.newKey
  }
  private parts(text: T) {
    return Object.fromEntries(this.book.fields.map((field) => [field, text[field]])) as unknown as T
  }
  /** What was written here, and isn't on the server: a new text whole. */
  private changed(text: T) {
    return this.book.fields.filter((field) => !this.id.value || text[field] !== this.saved?.[field])
  }
  /** Whether it says what the server holds. */
  isSaved(text: T) {
    return this.book.fields.every((field) => text[field] === this.saved?.[field])
  }
  /** A text that goes nowhere. */
  private isNothing(text: T) {
    return (!this.id.value || !!this.book.keepsStored) && this.book.isBlank(text)
  }

  /** Before the record is loaded: an earlier screen's last save comes to its end, and what it couldn't send stays in its draft. */
  async takeOver() {
    const earlier = [...underWay].find(({ closed, draftKey }) => closed && draftKey === this.draftKey)
    if (!earlier) return
    await Promise.race([earlier.sending, new Promise((done) => setTimeout(done, 3000))])
    earlier.release()
  }

  /** The text as the server holds it. A `base` tells the server's next save on which state of the record it builds. */
  begin(text: T, base?: string) {
    this.text = text
    this.base = base
    this.saved = text
  }

  /**
   * What an earlier visit left unsent, when it says something else than the record: as this screen's editor reads it, or as
   * another one wrote it. A finished new text goes its own way.
   */
  async findDraft(record?: T): Promise<(T & TextDraft) | undefined> {
    if (!this.id.value) {
      await this.findOrphans()
      const left = await drafts.under<DraftKey>(`${this.book.kind}_draft_new_${this.userId}`)
      this.newKey = left.find(({ key, draft }) => !draft.isFinished && !holderOf(key))?.key ?? this.newKey
    }
    const draft = (await drafts.find(this.draftKey)) as (T & TextDraft) | undefined
    if (!draft) return
    const written = this.writtenIn(draft)
    const says = (text?: Partial<T>) => written.every((field) => draft[field] === text?.[field])
    if (!says(this.saved) && !says(record))
      return { ...draft, ...this.saved, ...Object.fromEntries(written.map((field) => [field, draft[field]])) }
    this.dropDraft()
  }
  /** Earlier versions of the app didn't keep which fields were changed. */
  private writtenIn = ({ changed }: TextDraft) => this.book.fields.filter((field) => changed?.includes(field) ?? true)
  /** Where its record was deleted elsewhere nobody opens a draft again: it waits where a new text begins. */
  private async findOrphans() {
    const { kind, read } = this.book
    for (const { key, draft } of await drafts.under<DraftKey>(`${kind}_draft_${this.userId}`)) {
      if (!draft.id || draft.isFinished || holderOf(key) || (await read(draft.id)).msg !== GONE) continue
      drafts.keep(`${kind}_draft_new_${this.userId}_${draft.writingId}`, { ...draft, id: 0, base: undefined })
      drafts.drop(key)
    }
  }
  dropDraft() {
    this.ownsDraft = false
    drafts.drop(this.draftKey)
  }
  /** Goes on with a draft, under the name by which the server may know it already. */
  restore(draft: T & TextDraft) {
    this.writingId = draft.writingId
    this.ownsDraft = true
    this.base = draft.base
    const written = this.writtenIn(draft)
    this.saved ??= Object.fromEntries(
      this.book.fields.filter((field) => !written.includes(field)).map((field) => [field, draft[field]]),
    ) as Partial<T>
    this.change(draft)
    this.requestId = draft.requestId ?? this.requestId
  }

  change(text: T) {
    this.text = text
    this.requestId = newRequestId()
    this.isFinished = false
    this.draftTimer.restart()
    if (!this.book.savesAtEnd) this.saveTimer.restart()
  }

  get isDirty() {
    return !!this.text && !this.isSaved(this.text)
  }

  /** `isClosing` when the page may go the next moment. */
  keepDraft(isClosing = false) {
    this.draftTimer.stop()
    const { text } = this
    if (!text) return
    // What was typed and taken back again isn't offered the next time.
    if (!this.isDirty || this.isNothing(text)) return void (this.ownsDraft && this.dropDraft())
    this.ownsDraft = true
    const { id, writingId, requestId, base, isFinished } = this
    const about = { id: id.value, writingId, requestId, base, isFinished, changed: this.changed(text), updatedAt: draftTime() }
    drafts.keep(this.draftKey, { ...this.parts(text), ...about }, isClosing)
  }

  /** The writer is done: should this save fail and the app end, the next start sends the text. */
  finish(): Promise<Outcome> {
    this.isFinished = true
    this.keepDraft(true)
    return this.save()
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
    const { id, userId, writingId, requestId, base, text } = this
    if (this.released || !text || !this.isDirty) return 'nothing'
    if (this.isNothing(text)) return 'refused'
    const lack = this.book.lacks?.(text)
    if (lack) return this.failed(lack, false)
    // Another account may have signed in since; the text isn't his.
    if (signedInUser()?.id !== userId) return this.failed('登录失效', true)
    const { record = { fields: {} } } = this.book
    const sent = new Set(this.changed(text).flatMap((field) => valueOf(record, field) as (keyof T & string)[]))
    const parts = Object.fromEntries([...sent].map((field) => [field, text[field]])) as Partial<T>
    const reply = await this.book.send({ ...parts, userId, writingId, requestId, base, ...(id.value && { id: id.value }) })
    if (this.released) return 'nothing'
    if (!isDone(reply)) {
      const isRefused = String(reply.code) === '500'
      // Deleted elsewhere meanwhile: what is written here becomes a record of its own.
      if (isRefused && id.value && reply.msg === GONE) {
        this.dropDraft()
        id.value = 0
        this.keepDraft()
        return this.send()
      }
      return this.failed(reply.msg || '保存失败', !isRefused)
    }

    this.dropDraft()
    // The id alone, or a record that holds it.
    if (!id.value) id.value = (Object(reply.data) as { id?: number }).id ?? reply.data
    this.saved = text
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
    events.emit('recordSaved', { kind: this.book.kind, id: id.value })
    return 'saved'
  }

  private failed(message: string, mayPass: boolean): Outcome {
    // Sending a refused text again is of no use: the next visit offers it.
    if (!mayPass) this.isFinished = false
    this.keepDraft()
    if (!this.closed) void (this.book.savesAtEnd || this.saveTimer.restart())
    else if (mayPass) this.saveTimer.restart(4000 * 2 ** this.failures++)
    else this.release()
    return { failed: message }
  }

  /** The screen has gone; the text goes on until it has arrived. */
  close(): Promise<Outcome> {
    this.closed = true
    return this.finish().then((outcome) => {
      if (!this.isDirty || outcome === 'refused') this.release()
      return outcome
    })
  }

  release() {
    this.released = true
    this.draftTimer.stop()
    this.saveTimer.stop()
    underWay.delete(this)
  }
}
