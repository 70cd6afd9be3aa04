import { capture } from '@/shell/capture'
import { ask } from '@/shell/dialogs'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { saveToAlbum } from '@/shell/pictures'
import PictureSheet from '@/components/sheets/PictureSheet.vue'

/*
 * A screen or a part of it as a picture: `@click="sharePicture()"` takes the title and the whole scrolled page,
 * `savePicture(card.value)` one element. What carries `data-unpictured` is left out.
 */

async function take(region?: HTMLElement | null) {
  showLoading('生成中...', true)
  const picture = await capture(region).catch((error: unknown) => console.warn('No picture was made:', error))
  hideLoading()
  if (!picture) toast('图片生成失败')
  return picture
}

/** Straight into the album. */
export async function savePicture(region?: HTMLElement | null) {
  const picture = await take(region)
  if (picture) await saveToAlbum(picture, undefined, '已保存到相册')
}

/** Shows it, and offers the album and the phone's other apps. */
export async function sharePicture(region?: HTMLElement | null) {
  const picture = await take(region)
  if (picture) await ask(PictureSheet, { picture })
}
