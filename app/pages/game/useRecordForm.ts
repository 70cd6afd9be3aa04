import { BLANK, type GameKind, type Records } from '@model/books/game'
import { phoneKind } from '@model/editable'
import { reactive } from 'vue'
import { usePhoneForm } from '@/use/usePhoneForm'
import { useSave } from '@/use/useSave'
import { type Form, fieldsIn } from './forms'
import type { useShelf } from './useShelf'

interface Options<L extends 'games' | 'characters'> {
  kind: GameKind
  list: L
  id?: string
  /** Values for a new record. */
  given?: Partial<Records[L]>
  items: Form<Records[L]>
  nameless: string
}

/** The editor for a game or one of its characters. */
export function useRecordForm<L extends 'games' | 'characters'>(
  shelf: ReturnType<typeof useShelf>,
  { kind, list, id, given, items, nameless }: Options<L>,
) {
  const form = reactive({ ...BLANK[list], ...given }) as Records[L]
  const gameKind = phoneKind(`${kind}_${list}`, fieldsIn(Object.values(items).flat()))
  const { page, saveForm } = usePhoneForm(gameKind, form, { page: shelf, belongsTo: given, ...shelf.placeOf(list, id) })
  const { save, busy } = useSave()

  return {
    page,
    form,
    busy,
    set: (field: string, value: unknown) => void Object.assign(form, { [field]: value }),
    submit: () => save({ checks: [!form.name.trim() && nameless], send: saveForm, backAfter: 800 }),
  }
}
