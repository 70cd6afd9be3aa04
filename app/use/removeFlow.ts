import { type ModalTexts, modal } from '@/shell/dialogs'
import { hideLoading, showLoading, toast, toastDone } from '@/shell/notice'
import { type Envelope, isDone } from '@/utils/requset'

/**
 * Asks, deletes and says what came of it. Answers whether the record is gone. `send` answers nothing when
 * it didn't come to that, and the user knows why.
 */
export async function removeFlow(
  send: () => Promise<Envelope<unknown> | undefined>,
  { done = '删除成功', ...texts }: ModalTexts & { done?: string } = {},
): Promise<boolean> {
  if (!(await modal({ danger: true, ...texts }))) return false
  showLoading('删除中...', true)
  const reply = await send()
  hideLoading()
  if (!reply) return false
  if (isDone(reply)) toastDone(done)
  else toast(reply.msg || '删除失败')
  return isDone(reply)
}
