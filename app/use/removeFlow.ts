import { closeUp } from '@/shell/closeUp'
import { type ModalTexts, modal } from '@/shell/dialogs'
import { hideLoading, showLoading, toast, toastDone } from '@/shell/notice'
import { refreshBelow } from '@/shell/router'
import { type Envelope, isDone } from '@/utils/requset'

type Removal = () => Promise<Envelope<unknown> | undefined>
type Texts = ModalTexts & { during?: string; done?: string; failed?: string }

/**
 * Asks the user, deletes the record and shows the result. Returns whether the record is gone. `send` returns undefined if nothing
 * was sent and the user already knows why.
 */
export const removeFlow = async (send: Removal, texts: Texts = {}) => (await mayRemove(texts)) && removeNow(send, texts)

export const mayRemove = ({ during: _, done: __, failed: ___, ...texts }: Texts) => modal({ danger: true, ...texts })

/** The same, once the user has confirmed. */
export async function removeNow(
  send: Removal,
  { during = '删除中...', done = '删除成功', failed = '删除失败' }: Texts = {},
): Promise<boolean> {
  showLoading(during, true)
  const hasEnded = closeUp()
  const reply = await send()
  hasEnded()
  hideLoading()
  if (!reply) return false
  if (isDone(reply)) {
    refreshBelow()
    toastDone(done)
  } else toast(reply.msg || failed)
  return isDone(reply)
}
