import { computed, reactive, shallowRef, watchEffect } from 'vue'
import { keptOverReload } from './older'

/**
 * A screen's form for a record that lives on the phone: what was typed, over the stored record as it was last seen, over
 * the blank one. So it shows and saves what another tab has changed meanwhile. It isn't left behind without a question.
 */
export function useTypedOver<R extends object>(blank: R, stored: () => Partial<R> | undefined) {
  const seen = shallowRef(blank)
  watchEffect(() => {
    const record = stored()
    if (record) seen.value = { ...blank, ...record }
  })
  const typed = keptOverReload(reactive({}) as Partial<R>, (typed) =>
    Object.entries(typed).some(([name, value]) => JSON.stringify(value) !== JSON.stringify(seen.value[name as keyof R])),
  )
  const fields = (Object.keys(blank) as (keyof R)[]).map((name) => [
    name,
    computed({ get: () => (name in typed ? typed : seen.value)[name], set: (value) => (typed[name] = value) }),
  ])
  return reactive(Object.fromEntries(fields)) as R
}
