import type { Editable } from '@model/editable'
import { GONE } from '@model/refusal'
import { type ShallowRef, computed, ref, watch } from 'vue'
import { type Envelope, replyWith } from '@/utils/requset'
import { copyOf, useForm } from './useForm'
import { useScreen } from './useScreen'
import type { Page } from './useUserPage'

/**
 * Turns the result of a write to the phone into a reply, as saving a form expects it. A write that has failed has already told
 * the user.
 */
export const phoneReply = async (write: Promise<boolean>): Promise<Envelope<unknown> | undefined> =>
  (await write) ? replyWith(undefined) : undefined

interface Options<T, F, R> {
  /** The record that the form is filled from. Undefined for a new one. */
  record?: R
  /** For a screen that loads the record first, and asks before the user leaves it with unsaved changes. */
  page?: Page & { data: { value: T } }
  /** Needed if one screen has several forms for the same kind, besides the record's id. */
  name?: string
  /** What a new record belongs to, if the address doesn't say so. */
  belongsTo?: unknown
  /** Writes the list, or whatever contains the record. This is `change` of `definePhoneStore`. */
  change: (next: (stored: T) => T) => Promise<boolean>
  find: (stored: T) => R | undefined
  /** Returns the stored value with what the form shows put into it. Without `old` the record is new. */
  put: (stored: T, shown: F, old?: R) => T
}

/**
 * `useForm` for a record that is stored on the phone. The phone acts as the server: if another tab has changed the record since
 * the form was filled, the reply is the current record.
 *
 *     const form = reactive({ name: '', color: GOAL_COLOUR })
 *     const goalKind = phoneKind('tendayGoal', { name: '目标名称', color: '颜色' })
 *     const { saveForm } = usePhoneForm(goalKind, form, { record: goal, change: goals.change, find, put })
 *     save({ send: saveForm })
 */
export function usePhoneForm<T, F extends object, R extends object>(
  kind: Editable & { kind: string; fields: Record<keyof NoInfer<F> & string, unknown> },
  form: F,
  { record, page, name = '', belongsTo, change, find, put }: Options<T, F, R>,
) {
  const blank = copyOf(form)
  /** Fields that the record lacks get the values of a new one. */
  const shownOf = (record: object) => {
    const shown = Object.entries(blank).map(([name, value]) => [name, Reflect.get(record, name) ?? value])
    return copyOf(Object.fromEntries(shown)) as F
  }
  const place = page ? '' : `${(record as { id?: unknown })?.id ?? ''} ${name}`
  const { edit, begin, saveForm, isChanged } = useForm<F>(kind, form, {
    shownOf,
    awaited: 0,
    name: place,
    belongsTo: record ? undefined : belongsTo,
  })
  // Records on the phone belong to everybody who uses it.
  edit.maySend = () => true
  const textOf = (record?: object) => record && JSON.stringify(shownOf(record))

  async function send(): Promise<Envelope<unknown> | undefined> {
    let refusal: Envelope<unknown> | undefined
    const write = change((stored) => {
      const now = find(stored)
      if (textOf(now) === textOf(edit.record.value)) return put(stored, copyOf(form), now)
      refusal = now ? { code: 409, msg: '', data: now } : { code: 500, msg: GONE, data: undefined }
      return stored
    })
    const reply = await phoneReply(write)
    return refusal ?? reply
  }

  const isFilled = ref(!page)
  const fill = (record?: R) => begin(record as never).then(() => (isFilled.value = true))
  if (page) {
    useScreen().asksWhile(() => isFilled.value && isChanged())
    const fillOnce = (state: string) => state === 'ready' && !isFilled.value && fill(find(page.data.value))
    watch(page.state, fillOnce, { immediate: true, flush: 'sync' })
  } else void fill(record)

  return {
    /** Undefined for a new one. */
    record: edit.record as ShallowRef<R | undefined>,
    saveForm: () => saveForm(send),
    /** It becomes ready once the form is filled. */
    page: page && { ...page, state: computed(() => (isFilled.value || page.state.value !== 'ready' ? page.state.value : 'loading')) },
  }
}
