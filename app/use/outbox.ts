import type { Editable } from '@model/edit'
import { GONE } from '@model/refusal'
import { type Draft, type DraftKey, drafts } from '@/shell/drafts'
import { events } from '@/shell/events'
import { toast } from '@/shell/notice'
import { signedInUser } from '@/shell/storage'
import { type Envelope, isDone, isLost } from '@/utils/requset'
import { Edit, type EditState, type Known } from './edit'

/*
 * Texts that save themselves. Whoever closes such an editor is done: its draft is finished, and goes out from here, at once or
 * at the next chance. Nobody can be asked then: where another device has changed the same, both texts stay.
 */

export type TextKind = 'diary' | 'memo' | 'address' | 'expenseType' | 'space' | 'matter' | 'planLog' | 'menstrualRecords' | 'serviceUser'

/** How a record book saves what nobody has to tap a button for. */
export interface SelfSaving<T extends object> {
  record: Editable & { kind: TextKind; fields: Record<keyof T & string, unknown> }
  /** No text is without this field: a new one isn't kept, and in a stored one it stays as it was. */
  neverEmpty?: keyof T & string
  /** Whether a new text isn't kept, where that takes more than the field above. */
  isBlank?: (text: T) => boolean
  /** Why it can't be saved as it is: it waits in its draft until it is opened again. */
  lacks?: (text: T) => string | false
  /** `before` is the stored record. */
  send: (body: Partial<T> & { userId: number; id?: number }, before?: T & Known) => Promise<Envelope<number>>
  /** Said on the screen below when the last save has failed. */
  unsent: string
  /** There can't be a second record beside it, as of a day: where both have changed the same, it waits until the user is asked. */
  isOnly?: boolean
  /** It is saved every few seconds. Any other waits in its draft until its screen closes. */
  savesWhileTyped?: boolean
}
/** How a record book writes its long texts. */
export interface TextBook<T extends object> extends SelfSaving<T> {
  read: (id: number) => Promise<Envelope<T & Known>>
}

export const placeOf = ({ record }: Pick<SelfSaving<never>, 'record'>, id: number | string) => `${record.kind} ${id}`
export const kindIn = (place: string) => place.split(' ')[0] as TextKind

const lacksMain = <T extends object>({ neverEmpty }: SelfSaving<T>, text: T) => !!neverEmpty && !String(text[neverEmpty]).trim()

/** Whether there is something to keep of it. */
export function isWorthKeeping<T extends object>(book: SelfSaving<T>, { form, record, isChanged }: Edit<T>) {
  const isBlank = () => (book.isBlank ? book.isBlank(form) : lacksMain(book, form))
  return isChanged && (!!record.value || !isBlank())
}

export type Outcome = 'nothing' | 'saved' | { failed: string; mayPass?: boolean }

/** Says on the screen below that a closed text isn't saved. */
export function tellUnsent(book: { unsent: string }, outcome: Outcome) {
  if (typeof outcome === 'object') toast(outcome.mayPass ? book.unsent : `${outcome.failed}，草稿已保留`, { ms: 3000 })
}

export async function saveText<T extends object>(book: SelfSaving<T>, userId: number, edit: Edit<T>): Promise<Outcome> {
  const { neverEmpty } = book
  if (edit.record.value && lacksMain(book, edit.form)) edit.form[neverEmpty!] = edit.filled[neverEmpty!]
  if (!isWorthKeeping(book, edit)) return 'nothing'
  const lack = book.lacks?.(edit.form)
  if (lack) return { failed: lack }
  // Another account may have signed in since; the text isn't his.
  if (signedInUser()?.id !== userId) return { failed: '登录失效', mayPass: true }

  const typed = edit.state()
  let aside = ''
  const save = () =>
    edit.save<number>(
      (body) => book.send({ userId, ...body } as never, edit.record.value as never),
      async ({ clashes }) => {
        if (!clashes.length) return true
        edit.becomeNew()
        aside = '别处也改过，这里写的已另存一份'
        // The draft goes on meaning the record as it was, so that the user is asked.
        if (book.isOnly) edit.restore(typed)
        return !book.isOnly
      },
    )
  let reply = await save()
  if (reply?.msg === GONE) {
    // Deleted elsewhere meanwhile: what is written here becomes a record of its own.
    edit.becomeNew()
    aside = '原来的已在别处删除，这里写的已另存一份'
    reply = await save()
  }
  if (!reply) return { failed: '这条记录刚在别处改过' }
  if (!isDone(reply)) return { failed: reply.msg || '保存失败', mayPass: isLost(reply) || String(reply.code) === '300' }
  events.emit('recordSaved', { kind: book.record.kind, id: edit.record.value!.id })
  if (aside) toast(aside, { ms: 4000 })
  return 'saved'
}

/** One sending of a book after the other. */
const underWay = new Map<TextKind, Promise<Outcome>>()

/** Sends the signed-in user's finished texts, or that of one draft. Answers what became of the last one. */
export function sendFinished<T extends object>(book: SelfSaving<T>, only?: DraftKey): Promise<Outcome> {
  const sending = (underWay.get(book.record.kind) ?? Promise.resolve()).then(async () => {
    const userId = signedInUser()?.id
    if (!userId) return { failed: '登录失效', mayPass: true }
    const waiting = only ? [only] : await finishedKeys(userId, book.record.kind)
    let outcome: Outcome = 'nothing'
    for (const key of waiting) outcome = await sendDraft(book, userId, key)
    return outcome
  })
  underWay.set(book.record.kind, sending)
  return sending
}
async function finishedKeys(userId: number, kind: TextKind) {
  const found = await drafts.left(userId, ({ place, isFinished }) => !!isFinished && kindIn(place) === kind)
  return found.map(({ key }) => key).reverse()
}

async function sendDraft<T extends object>(book: SelfSaving<T>, userId: number, key: DraftKey): Promise<Outcome> {
  const draft = await drafts.find(key)
  // It may have been opened again meanwhile, or have arrived.
  if (!draft) return 'nothing'
  const state = draft.state as EditState<T>
  const edit = new Edit<T>(book.record, { ...state.form })
  edit.restore(state)
  edit.onSending = () => drafts.keep(key, { ...draft, state: edit.state() })
  const outcome = await saveText(book, userId, edit)
  if (typeof outcome !== 'object') drafts.drop(key)
  // Sending a refused text again is of no use: the next visit offers it.
  else if (await drafts.find(key)) drafts.keep(key, { ...draft, isFinished: outcome.mayPass, state: edit.state() })
  return outcome
}

/** Where its record was deleted elsewhere nobody opens a draft again: it waits where a new text begins. */
export async function freeOrphans<T extends object>(book: TextBook<T>, userId: number) {
  const isOfRecord = ({ place, isFinished }: Draft) => !isFinished && kindIn(place) === book.record.kind && place !== placeOf(book, 0)
  for (const { key, draft } of await drafts.left(userId, isOfRecord)) {
    if ((await book.read(Number(draft.place.split(' ')[1]))).msg !== GONE) continue
    drafts.keep(key, { ...draft, place: placeOf(book, 0), state: { ...(draft.state as EditState), record: undefined } })
  }
}

/** Until no text of the book is being sent; answers whether one couldn't be. */
export const restOf = async ({ record }: Pick<SelfSaving<never>, 'record'>) => typeof (await underWay.get(record.kind)) === 'object'
