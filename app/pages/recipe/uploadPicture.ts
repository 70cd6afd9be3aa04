import { onBeforeUnmount, ref } from 'vue'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { chooseImages, uploadAwaited } from '@/shell/pictures'
import { sendsPictures } from '@/use/unsentPictures'

/**
 * The returned function lets the user choose a picture, and returns its stored path. The screen is blocked in the meantime, so that
 * nothing is saved without the picture.
 */
export function useUpload() {
  const isSending = ref(false)
  sendsPictures(() => ({ sending: +isSending.value, failed: 0 }))
  const leaving = new AbortController()
  onBeforeUnmount(() => leaving.abort())

  return async (failed: string): Promise<string | undefined> => {
    const [picture] = await chooseImages()
    if (!picture) return
    isSending.value = true
    showLoading('上传中...', true)
    const { fileName, msg } = await uploadAwaited(picture, { signal: leaving.signal })
    hideLoading()
    isSending.value = false
    if (!fileName && !leaving.signal.aborted) toast(msg || failed)
    return fileName
  }
}
