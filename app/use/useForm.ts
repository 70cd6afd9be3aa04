import type { Editable } from '@model/editable'
import { isReactive, watch } from 'vue'
import { layers } from '@/layers'
import { clock } from '@/shell/clock'
import { ask } from '@/shell/dialogs'
import { isOwn } from '@/shell/drafts'
import { toast } from '@/shell/notice'
import { signedInUser } from '@/shell/storage'
import { type Envelope, isDone } from '@/utils/requset'
import { clashWords } from './edit/clashWords'
import { Edit, type EditState, type Known } from './edit/edit'
import { type Moved, copyOf } from './edit/merge'
import { type Outcome, type SelfSaving, inTurn, isWorthKeeping, placeOf, saveText, sendFinished, reportUnsent } from './selfSaving'
import { registerUnsaved } from './unsaved'
import { useDraft } from './useDraft'
import { useScreen } from './useScreen'
import { useToday } from './useToday'

export { copyOf } from './edit/merge'

interface Options<F extends object, R> {
  /** The stored record that the form is filled from. Undefined for a new one. */
  record?: R
  /** What the form shows of a record. By default these are the fields of the same names. */
  shownOf?: (record: R) => Partial<F>
  /** Needed if one screen has several forms for the same kind. */
  name?: string
  /**
   * What a new record belongs to, if neither its own fields nor the address say so, for example the period of a deposit. The draft
   * is only offered there.
   */
  belongsTo?: unknown
  /** The id of a record that still has to be loaded. Call `begin` with the record. */
  awaited?: number
  /** For a form that saves when the user leaves it. */
  selfSaving?: SelfSaving<F>
  /** Asks before an earlier draft is shown, even after a reload, or never. */
  asks?: 'always' | false
}

/** These values of an address don't tell one form from another, because a form shows its day and time. */
const SHOWN = ['userId', 'time', 'day', 'date', 'nowDate', 'nowTime', 'tab']
const typedIn = ({ form, filled }: EditState<object>) =>
  Object.keys(form).filter((name) => JSON.stringify(Reflect.get(form, name)) !== JSON.stringify(Reflect.get(filled, name)))

type Sent<V> = V & { userId: number; id?: number; requestId?: string }
/** The values as the record `R` has them, which may differ from how the form has them. */
type Stored<V, R> = { [N in keyof V]: N extends keyof R ? R[N] : V[N] }
/** Gets what has to be written, and the whole record as it will be then. */
type Send<V, R, T> = (body: Sent<Partial<V>>, next: Sent<Stored<V, R>>) => Promise<Envelope<T> | undefined>

/**
 * A form on a screen or in a sheet. It saves what it shows. If another device has changed the record in the meantime, the form
 * takes over those changes, and asks the user if both have changed the same field. Until it is saved, what was typed is kept in
 * the form's draft.
 *
 *     const form = reactive(shiftForm(shift))
 *     const { saveForm, follow } = useForm(workShift, form, { record: shift, shownOf: shiftForm })
 *     follow(['hours', 'price'], () => ({ totalPrice: totalOf(form) }))
 *     save({ send: () => saveForm($api.updateWorkShift) })
 */
export function useForm<F extends object, R extends Known = Known>(
  kind: Editable & { kind?: string; fields: Record<keyof NoInfer<F> & string, unknown> },
  form: F,
  { record, shownOf, name = '', belongsTo, awaited, selfSaving, asks }: Options<F, R> = {},
) {
  const { path, paramsNow, onShow, onHide, onUnload, isOver } = useScreen()
  const userId = signedInUser()?.id ?? 0
  const { fields } = kind
  const edit = new Edit<F>(kind, form, shownOf as ((record: Known) => Partial<F>) | undefined)

  // If the kind has secrets, a field that it doesn't declare may be a copy of one.
  const hasSecrets = Object.values(fields).some(({ sealed }) => sealed)
  const isOpen = (name: string) => (fields[name] ? !fields[name].sealed : !hasSecrets || ['id', 'revision'].includes(name))
  /** Whether only secrets of a new record were typed. A draft of them would be empty. */
  const isAllSecret = () => hasSecrets && !edit.record.value && !Object.keys(edit.changes()).some(isOpen)
  /** The secrets that were typed before the draft was restored, and are missing since. */
  let missing: string[] = []
  /** If a draft and the record differ, the user is asked before anything is saved. */
  let settled: Promise<unknown> = Promise.resolve()
  let isSending = false
  const isUnsaved = () => (selfSaving ? isWorthKeeping(selfSaving, edit) : edit.isChanged)
  registerUnsaved(form, isUnsaved)
  /** The draft of a new record is named by the address, by the parents with which the form was opened, and by `belongsTo`. */
  const isParent = (name: string) => !!fields[name]?.belongs
  const placeNow = () => {
    const id = edit.record.value?.id || awaited
    if (selfSaving) return placeOf(selfSaving, name || (id ?? 0))
    if (id) return `${kind.kind} ${id} ${name}`
    const parents = Object.entries(edit.filled).filter(([name, value]) => isParent(name) && value) as [string, string][]
    const within = new URLSearchParams({ ...paramsNow(), ...Object.fromEntries(parents) })
    within.sort()
    return `${kind.kind} ${path}?${within} ${name}${belongsTo === undefined ? '' : ` ${JSON.stringify(belongsTo)}`}`
  }
  /**
   * Values that the user can change in the form itself are ignored, such as its day or its category. So is all that the address
   * says about a record besides its id, such as its state, which may be another one by now.
   */
  const formIn = (place: string) => {
    const isRecord = /[?&]id=[^&\s0]/.test(place)
    const isIgnored = (name: string) => name !== 'id' && !isParent(name) && (isRecord || name in form)
    return place.replace(/[?&](\w*)=?([^&\s]*)/g, (_, name, value) =>
      isIgnored(name) || SHOWN.includes(name) || !value || value === '0' ? '' : ` ${name}=${value}`,
    )
  }
  /** Set by `keepToday`. */
  let renewRestored = () => {}
  const draft = useDraft<EditState<Partial<F>> & { missing?: string[] }>({
    place: placeNow,
    // Two forms may edit the same record. Each only restores the fields that it shows.
    fits: ({ place, state }) => formIn(place) === formIn(placeNow()) && typedIn(state).every((name) => name in form),
    // A new record that was sent without any typing, and got no reply, has to keep its request id, too.
    isUnsaved: () => (isUnsaved() && !isAllSecret()) || edit.isUnanswered,
    // IndexedDB can't store reactive lists.
    state() {
      const secrets = Object.keys(edit.changes()).filter((name) => fields[name]?.sealed)
      return { ...copyOf(edit.state(isOpen)), missing: [...new Set([...missing, ...secrets])] }
    },
    restore(state) {
      settled = settle(edit.restore(state), false)
      renewRestored()
      missing = state.missing ?? []
      if (missing.length) toast(`草稿里没有${missing.map((name) => fields[name]?.label).join('、')}，请重新输入`, { ms: 4000 })
    },
    // A stored text that saves itself would have been saved.
    asks: () => asks ?? !(selfSaving && edit.record.value),
    isSending: () => isSending,
    isAlwaysFinished: selfSaving?.isOnly,
    send: selfSaving && (() => void leave(selfSaving)),
  })
  async function leave(selfSaving: SelfSaving<F>) {
    const lack = selfSaving.lacks?.(form)
    const outcome = await sendFinished(selfSaving, draft.key)
    if (lack) toast(`${lack}，没有保存${typeof outcome === 'object' ? '，再次打开可继续填写' : ''}`)
    else reportUnsent(selfSaving, outcome, draft.key)
  }
  /** For a form that saves itself: sends what was typed, after any save that is still running. If two texts clash, both are kept. */
  const sendText = () => saveText(selfSaving!, draft.key, edit).finally(draft.keep)
  // A hidden app may never come back, so the text of a stored record is sent. A new one waits in its draft, because the user may
  // still want to delete it.
  onHide(() => {
    const savesHere = selfSaving && !selfSaving.isOnly && !selfSaving.savesWhileTyped
    if (savesHere && document.hidden && edit.record.value) void sendText()
  })
  // A form that saves itself continues from its draft once the editor is closed.
  let isClosed = false
  onUnload(() => (isClosed = true))
  edit.maySend = () => isOwn(draft.key) && !(selfSaving && isClosed)
  edit.onSending = draft.keep
  if (isReactive(form)) watch(form, draft.change, { deep: true })

  /** If two texts clash and the user can't be asked, both are kept. */
  async function settle(moved: Moved, isSaving = true) {
    if (!selfSaving || selfSaving.isOnly) return askAbout(kind, edit, moved, isSaving)
    if (moved.clashes.length) edit.becomeNew()
    return true
  }

  /** Fills the form, and restores what was typed before a reload or in an earlier editor. */
  function begin(from?: R) {
    edit.fill(from)
    return draft.find()
  }
  if (awaited === undefined) void begin(record)

  return {
    edit,
    begin,
    /** Call this when something was typed in a form that isn't reactive. */
    changed: draft.change,
    keepDraft: draft.keep,
    sendText,
    changes: () => edit.changes(),
    isChanged: () => edit.isChanged,
    offer: (values: Partial<F>) => edit.offer(values),
    /** When one of the inputs changes, the returned values are put into the form. */
    follow: (inputs: (keyof F & string)[], values: () => Partial<F>) =>
      void watch(() => inputs.map((input) => form[input]), edit.addRule(inputs, values), { flush: 'sync' }),
    /**
     * A new form that began on today is for the current day, until something other than a category or an account is entered. The
     * same is true for its draft. `valuesOn` returns what the form begins with on a day.
     */
    keepToday(field: keyof F & string, valuesOn = (day: string) => ({ [field]: day }) as Partial<F>) {
      let day: string
      function renew() {
        // The time at which the user comes back counts, and not midnight.
        if (document.hidden) return
        const before = day
        day = clock.today()
        const isBegun = edit.record.value || edit.isUnanswered || Object.keys(edit.changes()).some((name) => !fields[name]?.ref)
        if (day !== before && !isBegun && String(form[field]).startsWith(before)) edit.offer(valuesOn(day))
      }
      renewRestored = () => {
        day = String(edit.filled[field]).slice(0, 10)
        renew()
      }
      renewRestored()
      onShow(renew)
      watch(useToday(), renew)
    },
    /** Puts values into the form without running its rules. */
    still: (put: () => void) => edit.still(put),
    /** `written` returns the values that the server needs in another form. */
    async saveForm<T, W extends object = object>(send: Send<F & NoInfer<W>, R, T>, written = () => ({}) as W) {
      await settled
      isSending = true
      let reply: Envelope<T> | undefined
      async function sendForm(): Promise<Outcome> {
        let rounds = 0
        reply = await edit.save<T>(
          async (body, next) => {
            // What is typed during a save is saved, too. If the user doesn't stop typing, the screen takes no more input.
            if (rounds > 1) isOver.value = true
            const reply = await send({ userId, ...body } as never, { userId, ...next } as never)
            if (reply && isDone(reply)) rounds++
            return reply
          },
          async (moved) => edit.maySend() && settle(moved),
          { written, isTyping: !!selfSaving },
        )
        if (rounds > 1) isOver.value = false
        return reply && isDone(reply) ? 'saved' : { failed: reply?.msg ?? '' }
      }
      await (selfSaving ? inTurn(selfSaving, sendForm) : sendForm())
      isSending = false
      draft.keep()
      // If the editor was closed in the meantime, the text is sent from its draft, which then reports the result.
      return selfSaving && isClosed && !(reply && isDone(reply)) ? undefined : reply
    },
  }
}

/** Shows what was changed here and on another device. Returns whether the form can be saved afterwards. */
async function askAbout<F extends object>(kind: Editable, edit: Edit<F>, { clashes, joined }: Moved, isSaving: boolean) {
  if (clashes.length) {
    const isMine = await ask<boolean>(layers.modal, {
      title: '这条记录刚在别处改过',
      text: (await Promise.all(clashes.map((clash) => clashWords(kind, clash)))).join('\n'),
      cancel: '用那边的',
      confirm: isSaving && !joined.length ? '保存这里的' : '用这里的',
      steady: true,
    })
    if (isMine === undefined) return false
    if (!isMine) edit.yieldTo(clashes)
  }
  if (joined.length)
    toast(`${joined.map((name) => kind.fields[name]?.label ?? '列表').join('、')}在别处也添加过，已放在一起，请看过再保存`, { ms: 4000 })
  return !joined.length
}
