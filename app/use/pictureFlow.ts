import { capture } from '@/shell/capture'
import { ask } from '@/shell/dialogs'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { saveToAlbum } from '@/shell/pictures'
import PictureSheet from '@/components/sheets/PictureSheet.vue'

/*
 * A screen or a part of it as a picture: `@click="sharePicture()"` takes the title and the whole scrolled page,
 * `savePicture(card.value)` one element. What carries `data-unpictured` is left out.
 */

/** What a screen says in its own words while the picture is made, and when none could be. */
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

/** Straight into the album. */
export async function savePicture(
  region?: HTMLElement | null,
  { name, done = '已保存到相册', ...texts }: Texts & { name?: string; done?: string } = {},
) {
  const picture = await takePicture(region, texts)
  if (picture) await saveToAlbum(picture, name, done)
}

/** Shows it, and offers the album and the phone's other apps. */
export async function sharePicture(region?: HTMLElement | null) {
  const picture = await takePicture(region)
  if (picture) await ask(PictureSheet, { picture })
}
