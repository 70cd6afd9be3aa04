import { type Editable, afterEdit } from '@model/edit'
import type { Field } from '@model/fields'
import { GONE } from '@model/refusal'
import { onMounted, ref, shallowRef, watch } from 'vue'
import type { Values } from '@/shell/handOver'
import { signedInUser } from '@/shell/storage'
import { type Envelope, isDone } from '@/utils/requset'
import type { PageState } from './useUserPage'
import { copyOf, useForm } from './useForm'
import { useScreen } from './useScreen'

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
 *     const page = useEditor(link, form, (id) => $api.detailLink({ id }))
 *     save({ send: () => $api.updateLink(page.body()) })
 *
 * The opener hands the record over, field by field or as `item`. After a reload or the forward key, or when fields
 * are missing, it is read from the server: an editor saves only what it has loaded. What was typed outlasts a
 * reload, the kind's sealed fields excepted, and is not left behind without a question.
 */
export function useEditor<F extends object, R extends { id: number }>(
  kind: Editable & { fields: Record<keyof NoInfer<F>, unknown> },
  form: F,
  load: (id: number) => Promise<Envelope<R | undefined>>,
  /** `savesItself`: leaving saves, or keeps what was typed, so nobody has to be asked. */
  { savesItself = false } = {},
) {
  const { fields } = kind
  const { query, handed, note, asksWhile, onSaved, onUnload } = useScreen()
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

  const editing = useForm(kind, form)
  const { changes, loaded, offer } = editing

  // Beside a secret, a field that the kind doesn't declare may be a copy of it.
  const isOpen = (name: string) =>
    fields[name] ? !fields[name].sealed : name === 'requestId' || !Object.values(fields).some(({ sealed }) => sealed)
  const open = (values: object) => Object.fromEntries(Object.entries(values).filter(([name]) => isOpen(name)))
  const typed = note<{ changes: Partial<F>; offered: Partial<F> }>(`typed-${userId}`)
  if (!savesItself) asksWhile(() => state.value === 'ready' && Object.keys(changes()).length > 0)
  function keepTyped() {
    if (state.value === 'ready') typed.write({ changes: open(changes()), offered: open(editing.offered()) } as never)
  }
  /** For a screen that saves by itself and stays: the server has these values now. */
  function markSaved(sent: Partial<F> = form) {
    editing.markSaved(sent)
    keepTyped()
  }

  function begin(from: Values) {
    if (id) record.value = from as R
    editing.begin(record.value, () => fill(from))
    const unsaved = typed.read()
    if (unsaved) offer(unsaved.offered)
    Object.assign(values, unsaved?.changes)
    state.value = 'ready'
  }
  async function read() {
    const reply = await load(id)
    const found = isDone(reply) && reply.data?.id === id ? reply.data : undefined
    return { found, msg: isDone(reply) ? GONE : reply.msg }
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
  const body = <W extends object = object>(written?: W) =>
    ({ userId, ...editing.body(written) }) as Partial<F & NoInfer<W>> & { userId: number; id?: number }
  /**
   * The whole record as the save will leave it, for what is made of several fields, such as a reminder: the server's
   * present copy with the user's changes.
   */
  async function asSaved<W extends object = object>(written?: W) {
    const { found = record.value } = id ? await read() : {}
    const said = body(written)
    return { ...said, ...(found && afterEdit(kind, said, found)) } as unknown as F &
      NoInfer<W> &
      Partial<R> & { userId: number; id?: number }
  }

  return { id, userId, record, state, message, retry, body, asSaved, changes, loaded, offer, markSaved }
}
