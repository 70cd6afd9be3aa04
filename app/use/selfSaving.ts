import type { Editable } from '@model/editable'
import { GONE } from '@model/refusal'
import { type Draft, type DraftKey, drafts, isOwn, ownerOf } from '@/shell/drafts'
import { events } from '@/shell/events'
import { toast } from '@/shell/notice'
import { type Envelope, isDone, isLost } from '@/utils/requset'
import { Edit, type EditState, type Known } from './edit/edit'

/*
 * Texts that save themselves. When such an editor closes, its draft is finished, and is sent from here, at once or as soon as
 * possible. The user can't be asked by then, so if another device has changed the same text, both are kept.
 */

export type TextKind = 'diary' | 'memo' | 'address' | 'expenseType' | 'space' | 'matter' | 'planLog' | 'menstrualRecords' | 'serviceUser'

/** How records of a kind are saved without a save button. */
export interface SelfSaving<T extends object> {
  kind: Editable & { kind: TextKind; fields: Record<keyof T & string, unknown> }
  /** This field is never empty. A new text without it isn't kept, and a stored one keeps its old value. */
  neverEmpty?: keyof T & string
  /** Whether a new text isn't worth keeping, if the field above doesn't decide that alone. */
  isBlank?: (text: T) => boolean
  /** Why the text can't be saved as it is. A new one then waits in its draft, and a stored one stays as it was. */
  lacks?: (text: T) => string | false
  /** `before` is the stored record. */
  send: (body: Partial<T> & { userId: number; id?: number }, before?: T & Known) => Promise<Envelope<number>>
  /** Shown on the screen below if the last save has failed. */
  unsent: string
  /**
   * There can be only one such record, for example for a day. If both devices have changed the same, the draft waits until the
   * user can be asked.
   */
  isOnly?: boolean
  /** Whether it is saved every few seconds while the user types. Otherwise it waits in its draft until its screen closes. */
  savesWhileTyped?: boolean
}
/** The same for long texts. */
export interface SelfSavingText<T extends object> extends SelfSaving<T> {
  read: (id: number) => Promise<Envelope<T & Known>>
}

export const placeOf = ({ kind }: Pick<SelfSaving<never>, 'kind'>, id: number | string) => `${kind.kind} ${id}`
export const kindIn = (place: string) => place.split(' ')[0] as TextKind

const lacksMain = <T extends object>({ neverEmpty }: SelfSaving<T>, text: T) => !!neverEmpty && !String(text[neverEmpty]).trim()

/** Whether the text is worth keeping. */
export function isWorthKeeping<T extends object>(selfSaving: SelfSaving<T>, edit: Edit<T>) {
  const isBlank = () => (selfSaving.isBlank ? selfSaving.isBlank(edit.form) : lacksMain(selfSaving, edit.form))
  return edit.isChanged && (!!edit.record.value || !isBlank())
}

export type Outcome = 'nothing' | 'saved' | { failed: string; mayPass?: boolean }

/** Tells the user, on the screen below, that a closed text wasn't saved. */
export function reportUnsent({ unsent }: { unsent: string }, outcome: Outcome, key: DraftKey) {
  if (typeof outcome !== 'object') return
  if (!drafts.isSafe(key)) toast('手机空间已满，刚才写的还没有保存，请先不要关闭应用', { ms: 5000 })
  else toast(outcome.mayPass ? unsent : `${outcome.failed}，草稿已保留`, { ms: 3000 })
}

/** Texts of the same kind are sent one after another, whether from an open editor or from a draft. */
const underWay = new Map<TextKind, Promise<Outcome>>()
export function inTurn({ kind: { kind } }: Pick<SelfSaving<never>, 'kind'>, send: () => Promise<Outcome>) {
  const sending = (underWay.get(kind) ?? Promise.resolve()).then(send)
  underWay.set(kind, sending)
  return sending
}
/** Waits until no text of the kind is being sent. Returns whether one couldn't be sent. */
export const restOf = async ({ kind }: Pick<SelfSaving<never>, 'kind'>) => typeof (await underWay.get(kind.kind)) === 'object'

/** Sends the text of an open editor, whose draft has this `key`. The form stays as typed. */
export const saveText = <T extends object>(selfSaving: SelfSaving<T>, key: DraftKey, edit: Edit<T>) =>
  inTurn(selfSaving, () => sendText(selfSaving, key, edit))

async function sendText<T extends object>(selfSaving: SelfSaving<T>, key: DraftKey, edit: Edit<T>): Promise<Outcome> {
  const { neverEmpty } = selfSaving
  /** A field that must not be empty keeps its stored value. */
  const written = () => {
    const record = edit.record.value as (T & Known) | undefined
    return record && lacksMain(selfSaving, edit.form) ? { [neverEmpty!]: record[neverEmpty!] } : {}
  }
  if (!isWorthKeeping(selfSaving, edit) || Object.keys(edit.changes()).every((name) => name in written())) return 'nothing'
  const lack = selfSaving.lacks?.({ ...edit.form, ...written() })
  if (lack) return edit.record.value ? 'nothing' : { failed: lack }

  const typed = edit.state()
  let aside = ''
  const save = () =>
    edit.save<number>(
      (body) => selfSaving.send({ userId: ownerOf(key), ...body } as never, edit.record.value as never),
      async ({ clashes }) => {
        if (!clashes.length) return true
        edit.becomeNew()
        aside = '别处也改过，这里写的已另存一份'
        // The draft refers to the earlier record again, so that the user is asked when it is opened.
        if (selfSaving.isOnly) edit.restore(typed)
        return !selfSaving.isOnly
      },
      { written, isTyping: true },
    )
  let reply = await save()
  if (reply?.msg === GONE) {
    // The record was deleted elsewhere in the meantime, so this text becomes a new one.
    edit.becomeNew()
    aside = '原来的已在别处删除，这里写的已另存一份'
    reply = await save()
  }
  if (!reply) return { failed: '这条记录刚在别处改过' }
  if (!isDone(reply)) return { failed: reply.msg || '保存失败', mayPass: isLost(reply) || String(reply.code) === '300' }
  events.emit('recordSaved', { kind: selfSaving.kind.kind, id: edit.record.value!.id })
  if (aside) toast(aside, { ms: 4000 })
  return 'saved'
}

/** Sends the draft of a closed editor. Returns the outcome. */
export const sendFinished = <T extends object>(selfSaving: SelfSaving<T>, key: DraftKey) =>
  inTurn(selfSaving, async () => {
    const draft = await drafts.find(key)
    // The draft may have been opened again, sent or refused in the meantime.
    if (!draft?.isFinished) return 'nothing'
    const state = draft.state as EditState<T>
    const edit = new Edit<T>(selfSaving.kind, { ...state.form })
    edit.restore(state)
    edit.maySend = () => isOwn(key)
    edit.onSending = () => void drafts.keep(key, { ...draft, state: edit.state() })
    const outcome = await sendText(selfSaving, key, edit)
    if (typeof outcome !== 'object') drafts.drop(key)
    // There is no use in sending a refused text again. It is offered on the next visit.
    else if (await drafts.find(key)) await drafts.keep(key, { ...draft, isFinished: outcome.mayPass, state: edit.state() })
    return outcome
  })

/** If a draft's record was deleted elsewhere, nobody can open it there again. It is then offered where a new text begins. */
export async function freeOrphans<T extends object>(selfSaving: SelfSavingText<T>, userId: number) {
  const isOfRecord = ({ place, isFinished }: Draft) =>
    !isFinished && kindIn(place) === selfSaving.kind.kind && place !== placeOf(selfSaving, 0)
  for (const { key, draft } of await drafts.left(userId, isOfRecord)) {
    if ((await selfSaving.read(Number(draft.place.split(' ')[1]))).msg !== GONE) continue
    await drafts.keep(key, { ...draft, place: placeOf(selfSaving, 0), state: { ...(draft.state as EditState), record: undefined } })
  }
}
