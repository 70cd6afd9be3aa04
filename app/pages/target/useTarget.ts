import { useDetail } from '@/use/useDetail'
import { useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'

/** The target that the screen's address names, and its steps. */
export function useTarget() {
  const page = useDetail((id) => $api.detailTarget({}, id))
  const steps = useUserPage(() => $api.listTargetLog({ viewItemId: page.id }))
  return { page, target: page.data, steps }
}
