import { hideLoading, showLoading, toast } from '@/shell/notice'
import { chooseImages, uploadAwaited } from '@/shell/pictures'

/**
 * Lets the user choose a picture, and returns its stored path. The screen is blocked in the meantime, so that nothing is saved
 * without the picture.
 */
export async function uploadPicture(failed: string): Promise<string | undefined> {
  const [picture] = await chooseImages()
  if (!picture) return
  showLoading('上传中...', true)
  const { fileName, msg } = await uploadAwaited(picture)
  hideLoading()
  if (!fileName) toast(msg || failed)
  return fileName
}
