import { capture } from '@/shell/capture'
import { ask } from '@/shell/dialogs'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { saveToAlbum } from '@/shell/pictures'
import PictureSheet from '@/components/sheets/PictureSheet.vue'

/*
 * Makes a picture of a screen or a part of it: `@click="sharePicture()"` takes the title and the whole scrolled page, and
 * `savePicture(card.value)` takes one element. Elements with `data-unpictured` are left out.
 */

/** What the screen says while the picture is being made, and if that fails. */
interface Texts {
  busy?: string
  failed?: string
}

export async function takePicture(region?: HTMLElement | null, { busy = '生成中...', failed = '图片生成失败' }: Texts = {}) {
  showLoading(busy, true)
  const picture = await capture(region).catch((error: unknown) => console.warn('No picture was made:', error))
  hideLoading()
  if (!picture) toast(failed)
  return picture
}

/** Saves the picture to the album. */
export async function savePicture(
  region?: HTMLElement | null,
  { name, done = '已保存到相册', ...texts }: Texts & { name?: string; done?: string } = {},
) {
  const picture = await takePicture(region, texts)
  if (picture) await saveToAlbum(picture, name, done)
}

/** Shows the picture, and offers to save it to the album or to pass it to another app. */
export async function sharePicture(region?: HTMLElement | null) {
  const picture = await takePicture(region)
  if (picture) await ask(PictureSheet, { picture })
}
