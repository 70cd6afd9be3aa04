import { type Editable, isSame, storedAs } from '@model/editable'
import { GONE } from '@model/refusal'
import { shallowRef } from 'vue'
import { newRequestId } from '@/utils/requestIds'
import { type Envelope, isDone, isLost } from '@/utils/requset'
import { type Clash, type Moved, type Values, copyOf, merge, only } from './merge'
import { withEnds, withoutEnds } from './middle'

/** A stored record. */
export interface Known {
  id: number
  revision?: number
}
/** What an editor knows besides the visible form. All of it is stored in the draft, so that another editor can continue. */
export interface EditState<F extends object = object> {
  form: F
  /** The stored record as it was last read or written. Undefined for a new one. */
  record?: Known
  /** The form as it was filled from that record. What differs from it has to be saved. */
  filled: F
  /** The form as it was each time it was sent without a reply. The server may have stored that, so it isn't another device's change. */
  sent: F[]
  /** Values that the form's own rules have filled in, and the user hasn't typed. */
  followed?: Partial<F>
  /** Identifies a new record from the first letter on, so that saving it again never creates a second one. */
  requestId: string
}
interface Rule<F> {
  inputs: (keyof F & string)[]
  follow: () => Partial<F>
}

const isBlank = (value: unknown) => value === null || value === undefined || ['', '[]', '{}'].includes(String(value))
/** The user has signed out, or another one has signed in. */
const SIGNED_OUT = { code: 300, msg: '登录失效', data: undefined as never }

/**
 * A form and the record that it was filled from. A save sends what differs from that record, together with its revision. If the
 * record has changed on the server, the reply is the current one, and `merge` combines the two.
 */
export class Edit<F extends object> {
  readonly record = shallowRef<Known>()
  filled: F
  private sent: F[] = []
  private followed: Partial<F> = {}
  requestId = newRequestId()
  private readonly rules: Rule<F>[] = []
  private isFilling = false
  /** Called before anything is sent, since the draft must know about it. */
  onSending = () => {}
  /** Whether it may still be sent. Only the account that has written it may send it. */
  maySend = () => true

  constructor(
    private readonly kind: Editable,
    readonly form: F,
    /** What the form shows of a record. By default these are the fields of the same names. */
    private readonly shownOf: (record: Known) => Partial<F> = (record) => only(record as unknown as F, (name) => name in form),
  ) {
    this.filled = copyOf(form)
  }

  /** Whether the last save got no reply, so that nobody knows if it was stored. */
  get isUnanswered() {
    return this.sent.length > 0
  }
  private isSame = (name: string, one: unknown, other: unknown) => isSame(this.kind.fields[name], one, other)
  private differs = (name: string, one: object, other: object) => !this.isSame(name, (one as Values)[name], (other as Values)[name])
  private isTouched = (name: string) => [this.form, ...this.sent].some((values) => this.differs(name, values, this.filled))

  /** Without a record the form is a new one. */
  fill(record?: Known) {
    this.record.value = record
    this.still(() => record && Object.assign(this.form, this.shownOf(record)))
    this.filled = copyOf(this.form)
    this.followed = {}
    this.sent = []
  }
  /** Puts values into the form without running its rules. */
  still(put: () => void) {
    this.isFilling = true
    put()
    this.isFilling = false
  }

  /** What was typed since the form was filled. It includes what was changed back after a save whose reply got lost. */
  changes(): Partial<F> {
    return only(this.form, this.isTouched)
  }
  get isChanged() {
    return Object.keys(this.changes()).length > 0
  }
  /** Fills in what the form suggests. That doesn't count as typed, and what the user has typed stays. */
  offer(values: Partial<F>) {
    const free = copyOf(only(values, (name) => !this.differs(name, this.form, this.filled)))
    Object.assign(this.form, free)
    Object.assign(this.filled, copyOf(free))
  }

  /** When one of the inputs changes, the values that `follow` returns are put into the form. */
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
  /** A value that a rule has filled in counts as typed once the user replaces it, even with the value that the form had at first. */
  isTyped = (name: string) => (name in this.followed ? this.differs(name, this.form, this.followed) : this.isTouched(name))

  /**
   * What has to be sent: all of a new record, and of a stored one what differs from it. `written` holds the values that the
   * server needs in another form. If a record was new when its save began, it is corrected by its request id.
   */
  body(written: object = {}, isNew = !this.record.value?.id): Values {
    const { fields } = this.kind
    const now: Values = { ...only(this.form, (name) => !!fields[name] && !fields[name].isShownOnly), ...written }
    const { requestId } = this
    if (isNew) return { ...now, requestId, revision: 0 }
    const record = this.record.value!
    // A default that the form shows for an empty field is saved as well.
    const isChanged = (name: string) => {
      const stored = (record as unknown as Values)[name]
      if (this.isSame(name, now[name], stored)) return false
      return !(name in this.form) || this.isTouched(name) || (isBlank(stored) && !isBlank(now[name]))
    }
    return { id: record.id, revision: record.revision, requestId, ...only(now, isChanged) }
  }

  /** The whole record as it will be after the save. Things that are made from several fields need it, such as a reminder. */
  next(written: object = {}): Values {
    const { fields } = this.kind
    const shown = Object.entries({ ...this.form, ...written }).filter(([name]) => name in fields)
    const readable = shown.map(([name, value]) => {
      const stored = storedAs(fields[name], value)
      return [name, stored === undefined ? value : fields[name]!.show(stored)]
    })
    return { ...this.record.value, ...Object.fromEntries(readable) }
  }

  /**
   * Takes over a record that has changed on the server. Returns what was changed here and there. The form keeps its own values
   * until `yieldTo` is called.
   */
  takeOver(record: Known): Moved {
    const [was, is] = [this.record.value ?? {}, record] as unknown as [Values, Values]
    // An editor may show a text in another form than it is stored. If the stored text hasn't changed, what the form shows doesn't
    // change either.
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
  /** The user has chosen the values of the other device. Values that followed from the user's own ones are replaced, too. */
  yieldTo(clashes: Clash[]) {
    const given = new Set(clashes.flatMap(({ names }) => names))
    this.put(Object.assign({}, ...clashes.map(({ there }) => there)))
    for (const rule of this.rules) {
      if (!rule.inputs.some((name) => given.has(name))) continue
      const outputs = Object.keys(rule.follow()).filter((name) => !given.has(name) && name in this.followed && !this.isTyped(name))
      if (rule.inputs.some(this.isTouched)) this.apply(rule)
      else {
        this.put(only(this.filled, (name) => outputs.includes(name)))
        outputs.forEach((name) => given.add(name))
      }
    }
  }
  /** Puts values of the record into the form, but only those that differ, because a text field loses its cursor when it is set again. */
  private put(values: object) {
    const others = only(values, (name) => this.differs(name, values, this.form))
    this.still(() => Object.assign(this.form, copyOf(others)))
    this.followed = only(this.followed, (name) => !(name in others)) as Partial<F>
  }

  /**
   * Saves what the form shows. What is typed in the meantime is saved as well, unless `isTyping`, because then it gets its own
   * save. `send` is called again for that, and also if the record had changed on the server and `settle` has decided that it can
   * be saved now. Returns undefined if nothing was sent and the user already knows why.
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
        // The new record was stored once, and then deleted elsewhere. The next save creates another.
        if (reply?.msg === GONE && !this.record.value?.id) this.requestId = newRequestId()
        return reply
      }
    }
  }
  /** Leaves the stored record alone, and makes this form a new one. If two editors send it at once, only one record is created. */
  becomeNew() {
    this.record.value = undefined
    this.requestId += '+'
    this.sent = []
  }

  /** What the draft stores while the user types. Of a long text's earlier versions it only holds the part that differs. */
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
  /** Continues from a draft, with the current record. Returns what was changed in both. */
  restore({ form, filled, followed = {}, record, requestId, sent }: EditState<Partial<F>>): Moved {
    const whole = <V extends object>(values: V) => withEnds(values, form, this.isLong)
    // An earlier version of the app may have left a field empty that now begins with a value, such as today.
    const isBlankIn = (values: object, name: string) => isBlank((values as Values)[name])
    const hasNewStart = (name: string) => !record && isBlankIn(form, name) && isBlankIn(filled, name) && !isBlankIn(this.filled, name)
    const known = <V extends object>(values: V) => only(values, (name) => name in this.form && !hasNewStart(name))
    const present = this.record.value
    this.still(() => Object.assign(this.form, known(form)))
    this.filled = { ...this.filled, ...known(whole(filled)) }
    this.record.value = record && whole(record)
    this.followed = whole(followed)
    this.requestId = requestId
    this.sent = sent.map((values) => ({ ...this.filled, ...whole(values) }))
    return present && record && isOther(present, this.record.value!) ? this.takeOver(present) : { clashes: [], joined: [] }
  }
  private isLong = (name: string) => !!this.kind.fields[name]?.long
}

/** Whether a record has changed. What is only on the phone has no revision. */
const isOther = (one: Known, other: Known) =>
  one.revision === undefined ? JSON.stringify(one) !== JSON.stringify(other) : one.revision !== other.revision

/** A save returns either the record's id or the whole record. */
const idIn = (data: unknown) => Number(Object(data) === data ? (data as Partial<Known>).id : data) || 0
/** Whether the record had changed on the server. The reply's data is then the current record. */
export const isConflict = (reply: Envelope<unknown> | undefined) => String(reply?.code) === '409'
