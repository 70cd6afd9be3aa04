import type { Step } from '@model/books/target'
import { useDetail } from '@/use/useDetail'
import { useSheet } from '@/use/useSheet'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'

/** The target in the screen's address, its steps, and the step that is being edited. */
export function useTarget() {
  const page = useDetail((id) => $api.detailTarget({}, id))
  const steps = useUserPage(() => $api.listTargetLog({ viewItemId: page.id }))
  const editor = useSheet<Step>()
  function closeEditor(note?: string) {
    editor.close()
    if (note !== undefined) void steps.reload()
  }
  return { page, target: page.data, steps, editor, closeEditor }
}
