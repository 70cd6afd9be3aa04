import { type Editable, isSame, storedAs } from '@model/edit'
import { GONE } from '@model/refusal'
import { shallowRef } from 'vue'
import { newRequestId } from '@/utils/requestIds'
import { type Envelope, isDone, isLost } from '@/utils/requset'
import { type Clash, type Moved, type Values, copyOf, merge, only } from './merge'
import { withEnds, withoutEnds } from './middle'

/** A record as it was read. */
export interface Known {
  id: number
  revision?: number
}
/**
 * What an editor knows beside the form that its user sees. All of it goes into the draft, so that another editor can go on.
 */
export interface EditState<F extends object = object> {
  form: F
  /** The stored record as it was last read or written; none while it is new. */
  record?: Known
  /** The form as it showed that record. What differs from it is to be saved. */
  filled: F
  /** The form each time that it was sent since, and not answered. The server may hold that: it is no other device's change. */
  sent: F[]
  /** What the form's own rules have put into it. Nobody has typed that. */
  followed?: Partial<F>
  /** Names a new record from its first letter on, so that saving it again never makes two. */
  requestId: string
}
interface Rule<F> {
  inputs: (keyof F & string)[]
  follow: () => Partial<F>
}

const isBlank = (value: unknown) => value === null || value === undefined || ['', '[]', '{}'].includes(String(value))
/** The sign-in has ended, or another account's has begun. */
const SIGNED_OUT = { code: 300, msg: '登录失效', data: undefined as never }

/**
 * A form, and the record that it was filled from. A save sends what differs from that record, with its revision. If the
 * record has moved on, the server returns it as it is by now, and `merge` brings the two together.
 */
export class Edit<F extends object> {
  readonly record = shallowRef<Known>()
  filled: F
  private sent: F[] = []
  private followed: Partial<F> = {}
  private requestId = newRequestId()
  private readonly rules: Rule<F>[] = []
  private isFilling = false
  /** Before anything is sent: the draft must know that it was. */
  onSending = () => {}
  /** Whether it may still be sent: only for the account that has written it. */
  maySend = () => true

  constructor(
    private readonly kind: Editable,
    readonly form: F,
    /** What the form shows of a record: unless told, its fields of the same names. */
    private readonly shownOf: (record: Known) => Partial<F> = (record) => only(record as unknown as F, (name) => name in form),
  ) {
    this.filled = copyOf(form)
  }

  /** Whether nobody knows what became of the last save. */
  get isUnanswered() {
    return this.sent.length > 0
  }
  private isSame = (name: string, one: unknown, other: unknown) => isSame(this.kind.fields[name], one, other)
  private differs = (name: string, one: object, other: object) => !this.isSame(name, (one as Values)[name], (other as Values)[name])
  private isTouched = (name: string) => [this.form, ...this.sent].some((values) => this.differs(name, values, this.filled))

  /** Without a record the form begins a new one. */
  fill(record?: Known) {
    this.record.value = record
    this.still(() => record && Object.assign(this.form, this.shownOf(record)))
    this.filled = copyOf(this.form)
    this.followed = {}
    this.sent = []
  }
  /** Puts values into the form that no rule follows. */
  still(put: () => void) {
    this.isFilling = true
    put()
    this.isFilling = false
  }

  /** What has been typed since, also if it was put back after a save whose reply got lost. */
  changes(): Partial<F> {
    return only(this.form, this.isTouched)
  }
  get isChanged() {
    return Object.keys(this.changes()).length > 0
  }
  /** For what the form proposes by itself: nothing that the user could lose. What he has typed stays. */
  offer(values: Partial<F>) {
    const typed = this.changes()
    const free = copyOf(only(values, (name) => !(name in typed)))
    Object.assign(this.form, free)
    Object.assign(this.filled, copyOf(free))
  }

  /** What follows from these inputs is put into the form each time that one of them changes. */
  addRule(inputs: Rule<F>['inputs'], follow: Rule<F>['follow']) {
    const rule = { inputs, follow }
    this.rules.push(rule)
    return () => this.isFilling || this.apply(rule)
  }
  private apply({ follow }: Rule<F>) {
    const values = follow()
    Object.assign(this.form, values)
    Object.assign(this.followed, values)
  }
  /** What has followed is typed once it was replaced, also by what stood there at first. */
  private isTyped = (name: string) => (name in this.followed ? this.differs(name, this.form, this.followed) : this.isTouched(name))

  /**
   * A new record whole, of a stored one what differs from it. `written` is what the server wants otherwise than the form holds
   * it. A record that was new when its save began is corrected under its name.
   */
  body(written: object = {}, isNew = !this.record.value?.id): Values {
    const { fields } = this.kind
    const now: Values = { ...only(this.form, (name) => !!fields[name] && !fields[name].isShownOnly), ...written }
    const { requestId } = this
    if (isNew) return { ...now, requestId, revision: 0 }
    const record = this.record.value!
    // What the form shows in place of nothing is saved as well.
    const isChanged = (name: string) => {
      const stored = (record as unknown as Values)[name]
      if (this.isSame(name, now[name], stored)) return false
      return !(name in this.form) || this.isTouched(name) || (isBlank(stored) && !isBlank(now[name]))
    }
    return { id: record.id, revision: record.revision, requestId, ...only(now, isChanged) }
  }

  /** The whole record as it will stand once this is saved, for what is made of several fields, such as a reminder. */
  next(written: object = {}): Values {
    const { fields } = this.kind
    const shown = Object.entries({ ...this.form, ...written }).filter(([name]) => name in fields)
    const readable = shown.map(([name, value]) => {
      const stored = storedAs(fields[name], value)
      return [name, stored === undefined ? value : fields[name]!.show(stored)]
    })
    return { ...this.record.value, ...Object.fromEntries(readable) }
  }

  /** The record has moved on. Returns what was changed here and there: the form keeps its own until `yieldTo` is called. */
  takeOver(record: Known): Moved {
    const [was, is] = [this.record.value ?? {}, record] as unknown as [Values, Values]
    // An editor may show a text otherwise than it is stored: what is stored as before is shown as before.
    const isAsBefore = (name: string) => name in was && name in is && this.isSame(name, was[name], is[name])
    const there = { ...this.filled, ...only(this.shownOf(record) as F, (name) => !isAsBefore(name)) }
    const typed = new Set(Object.keys(this.form).filter(this.isTyped))
    const { form, ...moved } = merge(this.kind, {
      before: [this.filled, ...this.sent] as [Values],
      here: this.form as Values,
      typed,
      there,
    })
    this.put(form)
    this.filled = copyOf(there)
    this.record.value = record
    this.sent = []
    for (const rule of this.rules) {
      const isTypedOver = Object.keys(rule.follow()).some((name) => typed.has(name))
      if (!isTypedOver && rule.inputs.some((name) => typed.has(name))) this.apply(rule)
    }
    return moved
  }
  /** The user prefers what the other device has written. What followed from his own goes with that. */
  yieldTo(clashes: Clash[]) {
    const given = new Set(clashes.flatMap(({ names }) => names))
    this.put(Object.assign({}, ...clashes.map(({ there }) => there)))
    for (const rule of this.rules.filter(({ inputs }) => inputs.some((name) => given.has(name)))) {
      const outputs = Object.keys(rule.follow()).filter((name) => !given.has(name) && name in this.followed && !this.isTyped(name))
      if (rule.inputs.some(this.isTouched)) this.apply(rule)
      else {
        this.put(only(this.filled, (name) => outputs.includes(name)))
        outputs.forEach((name) => given.add(name))
      }
    }
  }
  /** Puts values of the record into the form, but only those that differ: a text that is set anew loses the cursor. */
  private put(values: object) {
    const others = only(values, (name) => this.differs(name, values, this.form))
    this.still(() => Object.assign(this.form, copyOf(others)))
    this.followed = only(this.followed, (name) => !(name in others)) as Partial<F>
  }

  /**
   * Saves what the form shows; also what is typed meanwhile, unless it `isTyping`: then that has its own turn. `send` is called
   * again for that, and when the record had moved on and `settle`, which hears what was changed here and there, says that it
   * can be saved now. Returns nothing when it wasn't sent, and the user knows why.
   */
  async save<T>(
    send: (body: Values, next: Values) => Promise<Envelope<T> | undefined>,
    settle: (moved: Moved) => Promise<boolean>,
    { written = () => ({}), isTyping = false }: { written?: () => object; isTyping?: boolean } = {},
  ): Promise<Envelope<T> | undefined> {
    let isNew = !this.record.value?.id
    for (;;) {
      if (!this.maySend()) return SIGNED_OUT
      const sending = copyOf(this.form)
      const next = this.next(written())
      this.sent.push(sending)
      this.onSending()
      const reply = await send(this.body(written(), isNew), next)
      if (reply && isLost(reply)) return reply
      if (reply && isDone(reply)) {
        this.record.value = { ...next, id: idIn(reply.data) || this.record.value?.id || 0, revision: reply.revision }
        this.filled = sending
        this.sent = []
        if (isTyping || !this.isChanged) return reply
      } else if (isConflict(reply)) {
        if (!(await settle(this.takeOver(reply!.data as unknown as Known)))) return undefined
        isNew = !this.record.value?.id
      } else {
        this.sent.pop()
        // The new record arrived once, and was deleted elsewhere: the next save makes another.
        if (reply?.msg === GONE && !this.record.value?.id) this.requestId = newRequestId()
        return reply
      }
    }
  }
  /** The record stays as it is elsewhere, and what stands here becomes one of its own; also if two send it at once, one. */
  becomeNew() {
    this.record.value = undefined
    this.requestId += '+'
    this.sent = []
  }

  /** For the draft, which is written while the user types: of a long text's earlier states it holds only what they have otherwise. */
  state(isOpen: (name: string) => boolean = () => true): EditState<Partial<F>> {
    const form = only(this.form, isOpen)
    const earlier = <V extends object>(values: V) => withoutEnds(only(values, isOpen), form, this.isLong)
    const record = this.record.value
    return {
      form,
      filled: earlier(this.filled),
      followed: earlier(this.followed),
      record: record && (earlier(record) as Known),
      requestId: this.requestId,
      sent: this.sent.map(earlier),
    }
  }
  /** Goes on with a draft, on the record as it is by now. Returns what was changed in both. */
  restore({ form, filled, followed = {}, record, requestId, sent }: EditState<Partial<F>>): Moved {
    const whole = <V extends object>(values: V) => withEnds(values, form, this.isLong)
    const known = <V extends object>(values: V) => only(values, (name) => name in this.form)
    const present = this.record.value
    this.still(() => Object.assign(this.form, known(form)))
    this.filled = { ...this.filled, ...known(whole(filled)) }
    this.record.value = record && whole(record)
    this.followed = whole(followed)
    this.requestId = requestId
    this.sent = sent.map((values) => ({ ...this.filled, ...whole(values) }))
    return present && record && present.revision !== record.revision ? this.takeOver(present) : { clashes: [], joined: [] }
  }
  private isLong = (name: string) => !!this.kind.fields[name]?.long
}

/** A save returns the record's id, or the record. */
const idIn = (data: unknown) => Number(Object(data) === data ? (data as Partial<Known>).id : data) || 0
/** The record has moved on: the reply's data is the record as it is by now. */
export const isConflict = (reply: Envelope<unknown> | undefined) => String(reply?.code) === '409'
