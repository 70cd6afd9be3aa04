import { addDays, daysBetween, isDay, momentOf } from '@model/day'
import type { Editable } from '@model/editable'
import type { Field } from '@model/fields'
import { GONE } from '@model/refusal'
import { type ShallowRef, onMounted, ref } from 'vue'
import { clock } from '@/shell/clock'
import type { Values } from '@/shell/handOver'
import { signedInUser } from '@/shell/storage'
import { type Envelope, isDone } from '@/utils/requset'
import type { PageState } from './useUserPage'
import { type SelfSaving, restOf } from './selfSaving'
import { copyOf, useForm } from './useForm'
import { useScreen } from './useScreen'

/** Converts a value to the type of the form's initial value. If that is null, the field's declaration tells the type. */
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
 * Loads and saves an editor's form, a `reactive` object whose initial values give each field its type. See `useForm`.
 *
 *     const form = reactive({ url: '', isTop: 0 })
 *     const page = useEditor(link, form, (id) => $api.detailLink({ id }))
 *     save({ send: () => page.saveForm($api.updateLink) })
 *
 * The opener hands the record over, field by field or as `item`. After a reload or the forward key, or when fields are missing,
 * it is read from the server: an editor saves only what it has loaded.
 */
export function useEditor<F extends object, R extends { id: number }>(
  kind: Editable & { kind: string; fields: Record<keyof NoInfer<F>, Field> },
  form: F,
  load: (id: number) => Promise<Envelope<R | undefined>>,
  options: {
    /** For an editor without a save button, which saves when the user leaves. */
    selfSaving?: SelfSaving<F>
    /** What the form shows in another way than the record. */
    shownOf?: (record: R) => Partial<F>
    /** The loaded record is only the template for a new one. */
    isCopy?: boolean
  } = {},
) {
  const { fields } = kind
  const { query, handed, note, asksWhile } = useScreen()
  const asked = Number(query.id) || 0
  const id = options.isCopy ? 0 : asked
  const userId = signedInUser()?.id ?? 0
  const start = copyOf(form as Values)
  const names = Object.keys(start)
  const state = ref<PageState>('loading')
  const message = ref('')

  const valuesIn = (from: object) => {
    const given = Object.entries(from).filter(([name, value]) => name in start && value !== undefined)
    return Object.fromEntries(given.map(([name, value]) => [name, typedLike(start[name], value, fields[name])])) as Partial<F>
  }
  const { selfSaving } = options
  const shownOf = (record: R) => ({ ...valuesIn(record), ...options.shownOf?.(record) })
  const { edit, begin: fill, ...editing } = useForm<F, R>(kind, form, { shownOf, awaited: id, selfSaving })
  /** The whole record as it was passed or loaded. Undefined for a new one. */
  const record = edit.record as ShallowRef<R | undefined>
  if (!selfSaving) asksWhile(() => state.value === 'ready' && edit.isChanged)

  let isBegun = false
  async function begin(from: object) {
    isBegun = true
    if (!id) Object.assign(form, asked ? shownOf(from as R) : valuesIn(from))
    await fill(id ? (from as R) : undefined)
    // This was typed before the phone had this version of the app.
    const earlier = note<{ changes?: Partial<F> }>(`typed-${userId}`)
    Object.assign(form, earlier.read()?.changes)
    earlier.drop()
    state.value = 'ready'
  }
  async function retry() {
    state.value = 'loading'
    // The text that was typed in the last editor may still be on its way to the server.
    if (selfSaving) await restOf(selfSaving)
    const reply = await load(asked)
    // After a lost connection, two requests may be under way. Only the first record that arrives is used.
    if (isBegun) return
    if (isDone(reply) && reply.data?.id === asked) return begin(reply.data)
    message.value = isDone(reply) ? GONE : reply.msg
    state.value = 'failed'
  }

  const given = handed ?? query
  const isWhole = !!handed && 'revision' in handed && names.every((name) => name in handed || !fields[name] || fields[name].isShownOnly)
  if (!asked || isWhole) void begin(given)
  else {
    Object.assign(form, valuesIn(given))
    onMounted(retry)
  }

  // The form's own day is today. If it was left empty overnight, it moves on, unless the form was opened for a day.
  const today = clock.today()
  const isDated = (value: unknown) => isDay(String(value).slice(0, 10))
  const dates = Object.entries(start).filter(([, value]) => isDated(value)) as [keyof F & string, string][]
  const own = dates.find(([name, value]) => value.startsWith(today) && form[name] === value)
  /** An end is as long after its start as before. */
  const movedTo = (day: string, value: string) =>
    value.length > 10 ? momentOf(clock.now()).slice(0, value.length) : addDays(value, daysBetween(today, day))
  if (own && !asked && !Object.values(given).some(isDated))
    editing.keepToday(own[0], (day) =>
      edit.isChanged ? {} : (Object.fromEntries(dates.map(([name, value]) => [name, movedTo(day, value)])) as Partial<F>),
    )

  return { id, userId, record, state, message, retry, edit, ...editing }
}
