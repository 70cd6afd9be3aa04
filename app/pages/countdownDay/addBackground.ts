import { uploadAwaited } from '@/shell/pictures'
import { $api } from '@/utils/api'
import type { Envelope } from '@/utils/requset'

/** The type of the user's own backgrounds in the catalogue of pictures. */
export const OWN_TYPE = 4

/** Uploads a picture and adds it to the user's backgrounds. Returns its path. */
export async function addBackground(picture: Blob): Promise<Envelope<string>> {
  const { fileName, msg } = await uploadAwaited(picture)
  if (!fileName) return { code: 500, msg: msg || '上传失败', data: '' }
  return { ...(await $api.updateIcon({ type: OWN_TYPE, image1: fileName })), data: fileName }
}
