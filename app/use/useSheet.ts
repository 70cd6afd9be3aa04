import { shallowReactive } from 'vue'
import { useScreen } from './useScreen'

/**
 * A sheet in which one record is edited or created. After a reload it is open again, and its `useForm` restores what was typed.
 *
 *     const sheet = useSheet<Shift>()
 *     <ShiftSheet v-if="sheet.isOpen" :shift="sheet.record" @close="sheet.close()" />      sheet.open(shift)
 */
export function useSheet<R extends object>(name = 'sheet') {
  const note = useScreen().note<{ record?: R }>(name)
  const noted = note.read()
  const sheet = shallowReactive({
    isOpen: !!noted,
    record: noted?.record,
    open(record?: R) {
      Object.assign(sheet, { isOpen: true, record })
      note.write({ record })
    },
    close() {
      Object.assign(sheet, { isOpen: false, record: undefined })
      note.drop()
    },
  })
  return sheet
}
