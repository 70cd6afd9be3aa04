import { shallowReactive } from 'vue'
import { useScreen } from './useScreen'

/**
 * A screen's sheet that edits one record, or makes a new one. After a reload it is open again, and its `useForm` brings back
 * what was typed in it.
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
