import { onBeforeUnmount, shallowRef } from 'vue'
import { toast, toastDone } from '@/shell/notice'
import { type ChooseOptions, chooseFiles, upload } from '@/shell/pictures'
import { reencode } from '@/shell/reencode'
import { onReconnect } from '@/use/onReconnect'
import { useTurns } from '@/use/useTurns'
import { pictureUrl } from '@/utils/pictureUrl'
import type { EditorVariant } from './variants'

interface Batch {
  /** The number of the current picture, beginning with 1. */
  current: number
  total: number
  percent: number
  /** The connection has failed, and the user decides whether the picture is sent again. Meanwhile the others wait, to keep the order. */
  decide?: (again: boolean) => void
}

/** Adds pictures to the text. They are chosen, shrunk, uploaded and inserted one after another, in the chosen order. */
export function usePictures(
  variant: EditorVariant,
  insert: (picture: { src: string; width: string; ratio?: string; alt?: string }) => void,
) {
  const batch = shallowRef<Batch>()
  /** Why the server has refused the last picture, if it has said so. */
  let reason = ''
  const gone = new AbortController()
  onBeforeUnmount(() => gone.abort())
  onReconnect(() => batch.value?.decide?.(true))

  async function send(file: File, current: number, total: number): Promise<boolean> {
    batch.value = { current, total, percent: 0 }
    const { blob, width, height, error: unreadable } = await reencode(file, variant.quality)
    if (gone.signal.aborted) return false
    const { fileName, error, msg, isLost } = unreadable
      ? { error: unreadable, msg: unreadable, isLost: false }
      : await upload(blob, {
          fields: { timestamp: String(Date.now()) },
          signal: gone.signal,
          onProgress: (percent) => (batch.value = { current, total, percent }),
        })
    if (gone.signal.aborted) return false
    const isAgain = isLost && (await new Promise<boolean>((decide) => (batch.value = { current, total, percent: 0, decide })))
    if (isAgain) return send(file, current, total)
    if (fileName) {
      insert({ src: pictureUrl(fileName), width: '100%', ratio: width ? `${width} / ${height}` : undefined, alt: variant.pictureAlt })
      if (variant.pictureAlt) toast('上传成功')
    } else {
      console.error('图片上传失败:', error)
      reason = msg ? `：${msg}` : ''
      if (variant.tellsEachFailure) toast(`图片上传失败${reason}`)
    }
    return !!fileName
  }

  async function sendAll(files: File[]) {
    let done = 0
    reason = ''
    for (const [i, file] of files.entries()) if (await send(file, i + 1, files.length)) done++
    batch.value = undefined
    if (gone.signal.aborted || !files.length) return
    const failed = files.length - done
    if (!done) toast(variant.tellsEachFailure && !reason ? '图片上传或插入失败，请重试' : `图片上传或插入失败${reason}`)
    else if (variant.tellsEachFailure) return
    else if (failed) toast(`${failed}张图片处理失败${reason}`)
    else toastDone('上传完成')
  }

  /** What is added while others are still on their way waits for its turn. */
  const { inLine } = useTurns<'batch'>()
  const add = (files: File[]) => inLine('batch', () => sendAll(files))

  return { batch, add, choose: async (options: ChooseOptions) => add(await chooseFiles(options)) }
}
