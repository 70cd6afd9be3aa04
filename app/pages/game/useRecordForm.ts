import type { Row } from '@model/books/game'
import { computed, reactive, shallowRef, watchEffect } from 'vue'
import { keptOverReload } from '@/use/keptOverReload'
import { useSave } from '@/use/useSave'

/** An editor's form: what was typed, over the stored record as it was last seen, over the blank one. */
export function useRecordForm<R extends Row & { name: string }>(blank: R, stored: () => R | undefined) {
  const seen = shallowRef(blank)
  watchEffect(() => (seen.value = stored() ?? seen.value))
  const typed = keptOverReload(reactive<Partial<R>>({}) as Partial<R>, (typed) =>
    Object.entries(typed).some(([name, value]) => JSON.stringify(value) !== JSON.stringify(seen.value[name as keyof R])),
  )
  const form = computed((): R => ({ ...seen.value, ...typed }))
  const { save, busy } = useSave()

  return {
    form,
    busy,
    set: (field: string, value: unknown) => void Object.assign(typed, { [field]: value }),
    submit: (nameless: string, send: Parameters<typeof save>[0]['send']) =>
      save({ checks: [!form.value.name.trim() && nameless], send, backAfter: 800 }),
  }
}
