import { type ModalTexts, modal } from '@/shell/dialogs'
import { hideLoading, showLoading, toast, toastDone } from '@/shell/notice'
import { type Envelope, isDone } from '@/utils/requset'

/**
 * Asks, deletes and says what came of it. Answers whether the record is gone. `send` answers nothing when
 * it didn't come to that, and the user knows why.
 */
export async function removeFlow(
  send: () => Promise<Envelope<unknown> | undefined>,
  {
    during = '删除中...',
    done = '删除成功',
    failed = '删除失败',
    ...texts
  }: ModalTexts & { during?: string; done?: string; failed?: string } = {},
): Promise<boolean> {
  if (!(await modal({ danger: true, ...texts }))) return false
  showLoading(during, true)
  const reply = await send()
  hideLoading()
  if (!reply) return false
  if (isDone(reply)) toastDone(done)
  else toast(reply.msg || failed)
  return isDone(reply)
}
