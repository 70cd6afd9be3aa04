import { mergeValues } from '@model/merge'
import { watch } from 'vue'

type Values = Record<string, unknown>

/** A form's copy of a record that lives on the phone. Another tab may save the record: the copy follows it where nothing was typed. */
export function followStored<R extends object>(form: () => R | null, stored: (form: R) => object | undefined) {
  watch(
    () => {
      const open = form()
      return open ? stored(open) : undefined
    },
    (now, before) => now && before && Object.assign(form()!, mergeValues(before as Values, form() as Values, now as Values)),
  )
}
