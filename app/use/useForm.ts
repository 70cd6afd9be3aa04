import { commaList } from '@model/commaList'
import { type Editable, editOf } from '@model/edit'
import { formulaOf, isOwn } from '@model/reckoned'
import { watch } from 'vue'
import type { Values } from '@/shell/handOver'

export const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value))

interface Options<F, W> {
  /** The stored record that the form was filled from; none for a new one. */
  record?: { id?: number }
  /** What the server wants otherwise than the form holds it. */
  written?: (form: F) => W
}

/**
 * What a form knows of its record, on a screen or in a sheet: what stood there before, what the user has changed, and
 * what follows from that (the kind's `reckoned` fields show it until he gives it himself).
 *
 *     const form = reactive({ name: shift?.name ?? '', hours: String(shift?.hours || '') })
 *     const { body } = useForm(workShift, form, { record: shift })
 *     save({ send: () => $api.updateWorkShift(body()) })
 */
export function useForm<F extends object, W extends object = object>(
  kind: Editable,
  form: F,
  { record, written = () => ({}) as W }: Options<F, W> = {},
) {
  const values = form as Values
  const said = (form: F, more?: object) => ({ ...form, ...written(form), ...more }) as Values
  let [shown, stored] = [copyOf(form), record as Values | undefined]

  // The fields that follow are watched for the user's own values: whatever else writes them is he.
  const following = Object.keys(kind.reckoned ?? {}).filter((name) => name in form)
  let own = new Set<string>()
  let isFollowing = false
  const now = () => ({ ...stored, ...said(form) })
  function findOwn() {
    const given = stored?.id ? commaList(stored.given as string) : undefined
    own = new Set(following.filter((name) => given?.includes(name) ?? isOwn(kind, name, now())))
  }
  const isEmpty = (value: unknown) => value === '' || value === null
  for (const name of following) {
    watch(
      () => values[name],
      (value) => isFollowing || own[isEmpty(value) ? 'delete' : 'add'](name),
      { flush: 'sync' },
    )
    watch(
      () => formulaOf(kind, name, now()),
      (value) => {
        if (own.has(name) || value === undefined || isFollowing) return
        isFollowing = true
        values[name] = typeof values[name] === 'string' ? String(value ?? '') : value
        isFollowing = false
      },
      { flush: 'sync' },
    )
  }
  findOwn()

  return {
    /** The form has been filled anew, from this record. */
    begin(from: object | undefined, fill: () => void) {
      isFollowing = true
      fill()
      isFollowing = false
      ;[shown, stored] = [copyOf(form), from as Values | undefined]
      findOwn()
    },
    /** The server has these values now. */
    markSaved: (sent: Partial<F> = form) => void Object.assign(shown, copyOf(sent)),
    /** The form's fields that differ from what was loaded or last saved. */
    changes: () =>
      Object.fromEntries(
        Object.entries(form).filter(([name, value]) => JSON.stringify(value) !== JSON.stringify((shown as Values)[name])),
      ) as Partial<F>,
    /** What to save: a new record whole, of a stored one only what the user has changed. */
    body(more?: object, isOffered?: (name: string) => boolean) {
      const before = stored?.id ? { ...stored, ...said(shown) } : undefined
      return (before ? { id: stored!.id, ...editOf(kind, before, said(form, more), isOffered) } : said(form, more)) as Partial<F & W> & {
        id?: number
      }
    },
  }
}
