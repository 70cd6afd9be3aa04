import { editOf } from '@model/edit'
import type { Field, RecordKind } from '@model/fields'
import { GONE } from '@model/refusal'
import { onMounted, ref, shallowRef, watch } from 'vue'
import type { Values } from '@/shell/handOver'
import { signedInUser } from '@/shell/storage'
import { type Envelope, isDone } from '@/utils/requset'
import type { PageState } from './useUserPage'
import { useLeaveQuestion } from './useLeaveQuestion'
import { useScreen } from './useScreen'

const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value))

/** A value in the type of the form's start value. Where that is null, the field's declaration knows the type. */
function typedLike(start: unknown, value: unknown, field?: Field): unknown {
  if (typeof start === 'string') return typeof value === 'object' ? (value ? JSON.stringify(value) : '') : String(value)
  if (value === null || value === '') return start
  if (typeof start === 'boolean') return value === 'true' || Number(value) === 1
  if (typeof start === 'number' || (start === null && field && field.column !== 'TEXT')) return isNaN(Number(value)) ? start : Number(value)
  if (start === null || typeof value !== 'string') return copyOf(value)
  try {
    return JSON.parse(value) ?? start
  } catch {
    return start
  }
}

/**
 * The life of an editor's form, a `reactive` object whose start values give each field its type.
 *
 *     const form = reactive({ url: '', isTop: 0 })
 *     const page = useEditor(link, form, (userId) => $api.listLink({ userId }))
 *     save({ send: () => $api.updateLink(page.body()) })
 *
 * The opener hands the record over, field by field or as `item`. After a reload or the forward key, or when fields
 * are missing, it is read from the server: an editor saves only what it has loaded. What was typed outlasts a
 * reload, the kind's sealed fields excepted, and is not left behind without a question.
 */
export function useEditor<F extends object, R extends { id: number }>(
  kind: Pick<RecordKind, 'fields' | 'together'>,
  form: F,
  /** Answers the record, or a list that holds it. */
  load: (userId: number, id: number) => Promise<Envelope<R | R[]>>,
  /** `savesItself`: leaving saves, or keeps what was typed, so nobody has to be asked. */
  { savesItself = false } = {},
) {
  const { fields } = kind
  const { query, handed, note, onSaved, onUnload } = useScreen()
  const id = Number(query.id) || 0
  const userId = signedInUser()?.id ?? 0
  const values = form as Values
  const start = copyOf(values)
  const names = Object.keys(start)
  const state = ref<PageState>('loading')
  const message = ref('')
  /** The whole record as it was handed over or read; none for a new one. */
  const record = shallowRef<R>()

  function fill(from: Values) {
    for (const name of names) if (from[name] !== undefined) values[name] = typedLike(start[name], from[name], fields[name])
  }

  /** As it was loaded or last saved: the record's fields, those of the form as the form holds them. */
  let stored = start
  /** The form's fields that differ from what was loaded or last saved. */
  const changes = () =>
    Object.fromEntries(
      names.filter((name) => JSON.stringify(values[name]) !== JSON.stringify(stored[name])).map((name) => [name, values[name]]),
    ) as Partial<F>

  // Beside a secret, a field that the kind doesn't declare may be a copy of it.
  const isOpen = (name: string) => (fields[name] ? !fields[name].sealed : !Object.values(fields).some(({ sealed }) => sealed))
  const typed = note<Values>(`typed-${userId}`)
  const question = useLeaveQuestion(form, () => !savesItself && state.value === 'ready' && !!Object.keys(changes()).length)
  function keepTyped() {
    if (state.value !== 'ready') return
    const open = Object.entries(changes()).filter(([name]) => isOpen(name))
    if (open.length) typed.write(Object.fromEntries(open))
    else typed.drop()
  }
  /** For a screen that saves by itself and stays: the server has these values now. */
  function markSaved(sent: Partial<F> = form) {
    stored = { ...stored, ...copyOf(sent) }
    keepTyped()
  }

  function begin(from: Values) {
    fill(from)
    if (id) record.value = from as R
    stored = { ...from, ...copyOf(values) }
    const unsaved = typed.read()
    // Before it is filled in: it is the user's, and not to be left without a question.
    if (unsaved) question.isTouched.value = true
    Object.assign(values, unsaved)
    state.value = 'ready'
  }
  async function read() {
    const reply = await load(userId, id)
    const found = isDone(reply) ? ([reply.data].flat() as (R | null)[]).find((row) => row?.id === id) : undefined
    return { found: found ?? undefined, msg: isDone(reply) ? GONE : reply.msg }
  }
  async function retry() {
    state.value = 'loading'
    const { found, msg } = await read()
    if (found) return begin(found)
    message.value = msg
    state.value = 'failed'
  }

  const given = handed ?? query
  if (!id || (handed && names.every((name) => name in handed))) begin(given)
  else {
    fill(given)
    onMounted(retry)
  }
  watch(form, keepTyped, { deep: true })
  onSaved(markSaved)
  onUnload(typed.drop)

  /**
   * What to save: a new record whole, of a stored one only what the user has changed. `written` says how the server
   * wants what the form holds otherwise: `body({ name: form.name.trim() })`.
   */
  function body<W extends object = object>(written?: W) {
    const said = { ...form, ...written } as Values
    return (id ? { userId, id, ...editOf(kind, stored, said, question.isAsShown) } : { userId, ...said }) as Partial<F & W> & {
      userId: number
      id?: number
    }
  }
  /**
   * The whole record as the save will leave it, for what is made of several fields, such as a reminder: the server's
   * present copy with the user's changes.
   */
  async function asSaved<W extends object = object>(written?: W) {
    const { found = record.value } = id ? await read() : {}
    const { was: _, ...said } = body(written) as Values
    return { ...found, ...said } as unknown as F & W & Partial<R> & { userId: number; id?: number }
  }

  return { id, userId, record, state, message, retry, body, asSaved, changes, markSaved }
}
