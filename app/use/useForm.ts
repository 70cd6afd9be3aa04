import { commaList } from '@model/commaList'
import { type Editable, editOf } from '@model/edit'
import { formulaOf, isOwn } from '@model/reckoned'
import { watch } from 'vue'
import type { Values } from '@/shell/handOver'

export const copyOf = <T>(value: T): T => JSON.parse(JSON.stringify(value))

interface Options<F, W> {
  /** The stored record that the form was filled from; none for a new one. */
  record?: { id?: number }
  /** The form as it was filled from that record, where it stands here with what was typed before a reload. */
  opened?: F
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
  { record, opened = form, written = () => ({}) as W }: Options<F, W> = {},
) {
  const values = form as Values
  const said = (form: F, more?: object) => ({ ...form, ...written(form), ...more }) as Values
  let [shown, stored] = [copyOf(opened), record as Values | undefined]
  /** What the form proposes by itself: nothing that the user could lose, and nothing that may replace another device's value. */
  let offered: Partial<F> = {}
  const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)
  /** The form's fields that the user has changed since it was loaded or last saved. */
  const changes = () =>
    Object.fromEntries(
      Object.entries(form).filter(
        ([name, value]) => ![shown, offered].some((known) => name in known && isSame(value, (known as Values)[name])),
      ),
    ) as Partial<F>

  // The fields that follow are watched for the user's own values: whatever else writes them is he.
  const following = Object.keys(kind.reckoned ?? {}).filter((name) => name in form)
  let own = new Set<string>()
  let isFollowing = false
  const now = () => ({ ...stored, ...said(form) })
  function findOwn() {
    const given = stored?.id ? commaList(stored.given as string) : undefined
    const typed = changes()
    own = new Set(following.filter((name) => given?.includes(name) || ((!given || name in typed) && isOwn(kind, name, now()))))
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
        byItself(() => (values[name] = typeof values[name] === 'string' ? String(value ?? '') : value))
      },
      { flush: 'sync' },
    )
  }
  findOwn()

  /** For what follows from no tap or key of the user's. */
  function byItself(fill: () => unknown) {
    isFollowing = true
    fill()
    isFollowing = false
  }

  return {
    /** The form is filled anew, from this record. */
    begin(from: object | undefined, fill: () => void) {
      byItself(fill)
      ;[shown, offered, stored] = [copyOf(form), {}, from as Values | undefined]
      findOwn()
    },
    /** For what the form proposes, at once or after a late reply, and for the tabs that it shows. What the user has typed stays. */
    offer(values: Partial<F>) {
      const typed = changes()
      const free = Object.fromEntries(Object.entries(values).filter(([name]) => !(name in typed)))
      byItself(() => Object.assign(form, free))
      Object.assign(offered, copyOf(free))
    },
    offered: () => offered,
    /** The form as it was loaded or last saved. */
    loaded: () => copyOf(shown),
    /** The server has these values now. */
    markSaved: (sent: Partial<F> = form) => void Object.assign(shown, copyOf(sent)),
    changes,
    /** What to save: a new record whole, of a stored one only what the user has changed. */
    body(more?: object) {
      const before = stored?.id ? { ...stored, ...said(shown) } : undefined
      const typed = changes()
      const isOffered = (name: string) => name in form && !(name in typed)
      return (before ? { id: stored!.id, ...editOf(kind, before, said(form, more), isOffered) } : said(form, more)) as Partial<F & W> & {
        id?: number
      }
    },
  }
}
