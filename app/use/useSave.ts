import { GONE } from '@model/refusal'
import { ref } from 'vue'
import { modal } from '@/shell/dialogs'
import { hideLoading, showLoading, toast, toastDone } from '@/shell/notice'
import { refreshBelow } from '@/shell/router'
import { type Envelope, isDone } from '@/utils/requset'
import { unsentPictures } from './unsentPictures'
import { useScreen } from './useScreen'

interface Save<T> {
  /** If one of the texts isn't empty, the first such text is shown and nothing is sent. */
  checks?: (string | false | undefined | 0)[]
  /** Shown instead of the usual text while a picture of the form is being uploaded. */
  sending?: string
  /** Asked instead of the usual question if a picture couldn't be uploaded. */
  withoutPictures?: string
  /** Returns undefined if nothing was sent and the user already knows why. */
  send: () => Promise<Envelope<T> | undefined>
  /**
   * The text shown during the save, which blocks the screen. Without one, a slow save shows a text of its own, and with `false`
   * only the button shows that it's busy.
   */
  during?: string | false
  done?: string
  /** Shown instead of the message in the reply. */
  failed?: string
  /** After success the screen closes after this time. Without it the screen stays open. */
  backAfter?: number
  /** Whether `then` opens another screen. Nothing can be saved again until this one is shown again. */
  leaves?: boolean
  /** Runs after success, before the screen closes. */
  then?: (data: T) => void
}

/**
 * Allows one save at a time, from the tap until the screen has closed or the save has failed. After a failure the form stays as
 * typed, and the user is told. The screen doesn't close while a picture is on its way, and leaves out none unasked.
 */
export function useSave() {
  const { visit, onShow, isSaving, markSaved, goBack } = useScreen()
  const busy = ref(false)
  onShow(() => (busy.value = false))

  async function save<T>(options: Save<T>): Promise<boolean> {
    const { checks = [], send, during = '', done = '保存成功', failed, backAfter, leaves, then } = options
    const { sending = '请等待图片上传完成', withoutPictures = '有图片上传失败，是否继续保存？' } = options
    if (busy.value) return false
    const isLast = leaves || backAfter !== undefined
    const pictures = isLast ? unsentPictures(visit) : undefined
    const complaint = checks.find(Boolean) || (pictures?.sending && sending)
    if (complaint) {
      toast(complaint)
      return false
    }
    if (pictures?.failed && !(await modal({ title: '提示', text: withoutPictures }))) return false
    busy.value = true
    isSaving.value ||= isLast
    const hideSign = showSign(during)
    const reply = await send()
    hideSign()
    const saved = !!reply && isDone(reply)
    if (isLast) isSaving.value = false
    if (saved) {
      if (isLast) {
        markSaved()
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
/** Returns a function that hides the text again. */
function showSign(text: string | false) {
  if (text === false) return () => {}
  const timer = text ? void showLoading(text, true) : setTimeout(showLoading, SLOW_MS, '保存中...')
  return () => {
    clearTimeout(timer)
    hideLoading()
  }
}
