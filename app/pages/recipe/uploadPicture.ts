import { hideLoading, showLoading, toast } from '@/shell/notice'
import { chooseImages, upload } from '@/shell/pictures'

/** Lets the user choose one picture, and answers its stored path. The screen waits, so that no save goes without it. */
export async function uploadPicture(failed: string): Promise<string | undefined> {
  const [picture] = await chooseImages()
  if (!picture) return
  showLoading('上传中...', true)
  const { fileName, msg } = await upload(picture)
  hideLoading()
  if (!fileName) toast(msg || failed)
  return fileName
}
