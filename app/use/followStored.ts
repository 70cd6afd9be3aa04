import { mergeValues } from '@model/merge'
import { watch } from 'vue'

/** A form's copy of a record that lives on the phone. Another tab may save the record: the copy follows it where nothing was typed. */
export function followStored<R extends object>(form: () => R | null, stored: (form: R) => object | undefined) {
  watch(
    () => form() && stored(form()!),
    (now, before) => now && before && Object.assign(form()!, mergeValues(before, form()!, now)),
  )
}
