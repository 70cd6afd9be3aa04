import { commaList } from '@model/commaList'
import { type Editable, isSame, storedAs } from '@model/edit'
import { GONE } from '@model/refusal'
import { shallowRef } from 'vue'
import { newRequestId } from '@/utils/requestIds'
import { type Envelope, isDone, isLost } from '@/utils/requset'
import { withEnds, withoutEnds } from './middle'

type Values = Record<string, unknown>
/** Texts can't be altered, and aren't copied: a diary may be as long as a book. */
export function copyOf<T>(value: T): T {
  if (Array.isArray(value)) return value.map(copyOf) as T
  if (typeof value !== 'object' || !value) return value
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, copyOf(part)])) as T
}

/** A record as it was read. */
export interface Known {
  id: number
  revision?: number
}
/** All that an editor knows, as its draft keeps it. */
export interface EditState<F extends object = object> {
  form: F
  filled: F
  record?: Known
  followed?: Partial<F>
  requestId: string
  sent: F[]
}
/** One value that was changed here and on another device; a value may have several fields. */
export interface Clash {
  names: string[]
  here: Values
  there: Values
}
export interface Moved {
  clashes: Clash[]
  /** Lists to which both have added: the form shows them whole. */
  joined: string[]
}

/** The values of these names alone. */
const only = <V extends object>(values: V, isWanted: (name: string) => boolean) =>
  Object.fromEntries(Object.entries(values).filter(([name]) => isWanted(name))) as Partial<V>
const isBlank = (value: unknown) => value === null || value === undefined || ['', '[]', '{}'].includes(String(value))
const entriesOf = (value: unknown, isList?: boolean): unknown[] | undefined =>
  Array.isArray(value) ? value : isList ? commaList(String(value ?? '')) : undefined

/**
 * A form, and the record that it was filled from. A save sends what differs from that record, with its revision. If the
 * record has moved on, the server answers it as it is by now, and the form takes over what nobody has touched here.
 */
export class Edit<F extends object> {
  /** The form as it was filled. */
  filled: F
  readonly record = shallowRef<Known>()
  /** Names a new record from its first letter on. */
  private requestId = newRequestId()
  /** The form as it was sent without an answer. What the record says of that is no other device's change. */
  private sent: F[] = []
  private readonly rules: { inputs: (keyof F)[]; follow: () => Partial<F> }[] = []
  /** What the rules have put into the form: nobody has typed it. */
  private followed: Partial<F> = {}
  private isFilling = false
  /** Before anything is sent: the draft must know that it was. */
  onSending = () => {}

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
  private isTouched = (name: string) =>
    [this.form, ...this.sent].some((values) => !this.isSame(name, (values as Values)[name], (this.filled as Values)[name]))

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
  addRule(inputs: (keyof F)[], follow: () => Partial<F>) {
    const rule = { inputs, follow }
    this.rules.push(rule)
    return () => this.isFilling || this.apply(rule)
  }
  private apply({ follow }: { follow: () => Partial<F> }) {
    const values = follow()
    Object.assign(this.form, values)
    Object.assign(this.followed, values)
  }

  /** A new record whole, of a stored one what differs from it. `written` is what the server wants otherwise than the form holds it. */
  body(written: object = {}): Values {
    const { fields } = this.kind
    const now: Values = { ...only(this.form, (name) => !!fields[name] && !fields[name].isShownOnly), ...written }
    const { requestId } = this
    const record = this.record.value
    if (!record?.id) return { ...now, requestId, revision: 0 }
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

  /** The record has moved on: takes over what was not touched here. Answers what was changed here and there. */
  takeOver(record: Known): Moved {
    const before = this.filled as Values
    const now = this.form as Values
    const there = { ...before, ...this.shownOf(record) } as Values
    // What has followed is typed once it was replaced, also by what stood there at first.
    const isTyped = (name: string) =>
      name in this.followed ? !this.isSame(name, now[name], Reflect.get(this.followed, name)) : this.isTouched(name)
    const typed = new Set(Object.keys(now).filter(isTyped))
    // An editor may show a text otherwise than it is stored.
    const [was, is] = [this.record.value ?? {}, record].map((stored) => stored as unknown as Values) as [Values, Values]
    const isAsBefore = (name: string) => name in was && name in is && this.isSame(name, was[name], is[name])
    const isMoved = (name: string) =>
      !isAsBefore(name) && [before, ...this.sent].every((known) => !this.isSame(name, there[name], (known as Values)[name]))
    const moved: Moved = { clashes: [], joined: [] }
    this.still(() => {
      for (const names of this.values()) {
        const isOne = (name: string) => names.includes(name)
        const isTypedHere = names.some((name) => typed.has(name))
        const isChangedThere = names.some(isMoved)
        const isAlike = names.every((name) => this.isSame(name, now[name], there[name]))
        if (!isTypedHere) Object.assign(now, copyOf(only(there, isOne)))
        if (!isTypedHere || !isChangedThere || isAlike) continue

        const [name] = names as [string]
        const both = names.length === 1 && this.joinedList(name, before, there)
        if (both) {
          now[name] = both
          moved.joined.push(name)
        } else moved.clashes.push({ names, here: only(now, isOne), there: only(there, isOne) })
      }
    })
    this.filled = copyOf(there) as F
    this.record.value = record
    this.sent = []
    for (const rule of this.rules) {
      const isTypedOver = Object.keys(rule.follow()).some((name) => typed.has(name))
      if (!isTypedOver && rule.inputs.some((name) => typed.has(name as string))) this.apply(rule)
    }
    return moved
  }
  /** The form's fields, those that make one value together. */
  private values(): string[][] {
    const names = Object.keys(this.form)
    const groups = (this.kind.together ?? []).map((group) => group.filter((name) => names.includes(name)))
    const others = names.filter((name) => !groups.flat().includes(name))
    return [...groups, ...others.map((name) => [name])]
  }
  /** A list to which both have only added, with all that it holds by now. */
  private joinedList(name: string, before: Values, there: Values) {
    const isList = this.kind.fields[name]?.isList
    const [old, mine, theirs] = [before, this.form as Values, there].map((values) => entriesOf(values[name], isList))
    if (!old || !mine || !theirs) return undefined
    const has = (list: unknown[], entry: unknown) => list.some((other) => JSON.stringify(other) === JSON.stringify(entry))
    const isWhole = old.every((entry) => has(mine, entry) && has(theirs, entry))
    if (!isWhole) return undefined
    const whole = [...theirs, ...mine.filter((entry) => !has(theirs, entry))]
    return isList && !Array.isArray((this.form as Values)[name]) ? whole.join() : copyOf(whole)
  }

  /**
   * Saves what the form shows. `send` is called again when the record had moved on and `settle`, which hears what was changed
   * here and there, says that it can be saved now. Answers nothing when it wasn't sent, and the user knows why.
   */
  async save<T>(
    send: (body: Values, next: Values) => Promise<Envelope<T> | undefined>,
    settle: (moved: Moved) => Promise<boolean>,
    written = () => ({}),
  ): Promise<Envelope<T> | undefined> {
    for (;;) {
      const sending = copyOf(this.form)
      const next = this.next(written())
      this.sent.push(sending)
      this.onSending()
      const reply = await send(this.body(written()), next)
      if (reply && isLost(reply)) return reply
      if (reply && isDone(reply)) {
        this.record.value = { ...next, id: idIn(reply.data) || this.record.value?.id || 0, revision: reply.revision }
        this.filled = sending
        this.sent = []
        return reply
      }
      if (!isConflict(reply)) {
        this.sent.pop()
        // The new record arrived once, and was deleted elsewhere: the next save makes another.
        if (reply?.msg === GONE && !this.record.value?.id) this.requestId = newRequestId()
        return reply
      }
      if (!(await settle(this.takeOver(reply!.data as unknown as Known)))) return undefined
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
  /** Goes on with a draft, on the record as it is by now. Answers what was changed in both. */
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

/** A save answers the record's id, or the record. */
const idIn = (data: unknown) => Number(Object(data) === data ? (data as Partial<Known>).id : data) || 0
/** The record has moved on: the reply's data is the record as it is by now. */
export const isConflict = (reply: Envelope<unknown> | undefined) => String(reply?.code) === '409'
