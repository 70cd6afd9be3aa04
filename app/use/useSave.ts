import { GONE } from '@model/refusal'
import { ref } from 'vue'
import { hideLoading, showLoading, toast, toastDone } from '@/shell/notice'
import { refreshBelow, router } from '@/shell/router'
import { type Envelope, isDone } from '@/utils/requset'
import { useScreen } from './useScreen'

interface Save<T> {
  /** The first text that isn't empty is shown, and nothing is sent. */
  checks?: (string | false | undefined | 0)[]
  /** Answers nothing when it wasn't sent, and the user knows why. */
  send: () => Promise<Envelope<T> | undefined>
  /** Masked text while it runs; "" shows none. */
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
  const { isOnTop, onShow, isSaving, tellSaved } = useScreen()
  const busy = ref(false)
  let isOwed = false
  const back = () => {
    isOwed = !isOnTop()
    if (!isOwed) void router.back()
  }
  onShow(() => (isOwed ? back() : (busy.value = false)))

  /** Goes back; when the app is locked, away or on another screen by then, as soon as this one is shown again. */
  const backLater = (ms: number) => setTimeout(back, ms)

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
    if (during) showLoading(during, true)
    const reply = await send()
    if (during) hideLoading()
    const saved = !!reply && isDone(reply)
    if (isLast) isSaving.value = false
    if (saved) {
      if (isLast) {
        tellSaved()
        refreshBelow()
      }
      if (done) toastDone(done)
      then?.(reply.data)
      if (backAfter !== undefined) backLater(backAfter)
    } else if (reply) toast(reply.msg === GONE ? '这条记录已在别处删除' : (failed ?? (reply.msg || '保存失败')))
    busy.value = saved && isLast
    return saved
  }

  return { save, busy, backLater }
}
