import { GONE } from '@model/refusal'
import { ref } from 'vue'
import { hideLoading, showLoading, toast, toastDone } from '@/shell/notice'
import { refreshBelow } from '@/shell/router'
import { type Envelope, isDone } from '@/utils/requset'
import { useScreen } from './useScreen'

interface Save<T> {
  /** The first text that isn't empty is shown, and nothing is sent. */
  checks?: (string | false | undefined | 0)[]
  /** Answers nothing when it wasn't sent, and the user knows why. */
  send: () => Promise<Envelope<T> | undefined>
  /** Masked text while it runs. Without one, a slow save says so on its own. */
  during?: string
  done?: string
  /** Shown instead of the reply's own text. */
  failed?: string
  /** Goes back this long after success; leave out to stay. */
  backAfter?: number
  /** `then` leads to another screen: no second save until this one is shown again. */
  leaves?: boolean
  /** After success, before going back. */
  then?: (data: T) => void
}

/**
 * One save at a time, from the tap until the screen has gone or the save has failed. A failure leaves
 * the form as typed and says so.
 */
export function useSave() {
  const { onShow, isSaving, tellSaved, goBack } = useScreen()
  const busy = ref(false)
  onShow(() => (busy.value = false))

  async function save<T>(options: Save<T>): Promise<boolean> {
    const { checks = [], send, during = '', done = '保存成功', failed, backAfter, leaves, then } = options
    if (busy.value) return false
    const complaint = checks.find(Boolean)
    if (complaint) {
      toast(complaint)
      return false
    }
    const isLast = leaves || backAfter !== undefined
    busy.value = true
    isSaving.value ||= isLast
    const hideSign = showSign(during)
    const reply = await send()
    hideSign()
    const saved = !!reply && isDone(reply)
    if (isLast) isSaving.value = false
    if (saved) {
      if (isLast) {
        tellSaved()
        refreshBelow()
      }
      if (done) toastDone(done)
      then?.(reply.data)
      if (backAfter !== undefined) void goBack(backAfter)
    } else if (reply) toast(reply.msg === GONE ? '这条记录已在别处删除' : (failed ?? (reply.msg || '保存失败')))
    busy.value = saved && isLast
    return saved
  }

  return { save, busy }
}

const SLOW_MS = 400
/** Returns what takes the text away again. */
function showSign(text: string) {
  const timer = text ? void showLoading(text, true) : setTimeout(showLoading, SLOW_MS, '保存中...')
  return () => {
    clearTimeout(timer)
    hideLoading()
  }
}
