import { type Recognition, normalizeRecognitionResult } from '@model/books/eat/recognition'
import { round } from '@model/decimal'
import { operationPath, operations } from '@model/operations'
import { ref, shallowRef } from 'vue'
import { hideLoading, showLoading, toast } from '@/shell/notice'
import { postPicture } from '@/shell/pictures'
import { useScreen } from '@/use/useScreen'
import { type Envelope, isDone } from '@/utils/requset'

const TIMEOUT = 30_000

/** Returns what the server has recognised in the picture, or why it has failed. */
async function discern(picture: Blob, signal: AbortSignal): Promise<Recognition | string> {
  const { status, reply } = await postPicture<Envelope<unknown>>(operationPath(operations.discernMeals), picture, { signal })
  if (!status) return signal.aborted ? '识别超时，请重试' : '识别失败，请检查网络'
  if (reply === undefined) return '识别结果格式异常'
  if (status >= 300 || !reply || !isDone(reply)) return reply?.msg || '食物识别失败'
  const seen = normalizeRecognitionResult(reply.data)
  return seen.totalCalories === null ? '识别成功，但未找到热量数据' : seen
}

/** Recognises one picture at a time. `found` gets the kilocalories as text for a field. A failure is only shown. */
export function useRecognition(found: (heat: string) => void) {
  const result = shallowRef<Recognition>()
  const running = ref(false)
  let request: AbortController | undefined
  let isGone = false

  async function recognise(picture: Blob) {
    if (running.value || isGone) return
    running.value = true
    result.value = undefined
    showLoading('正在识别食物...', true)
    request = new AbortController()
    const timer = setTimeout(() => request!.abort(), TIMEOUT)
    const seen = await discern(picture, request.signal)
    clearTimeout(timer)
    running.value = false
    hideLoading()
    if (isGone) return
    if (typeof seen === 'string') return toast(seen)
    result.value = seen
    const heat = String(round(seen.totalCalories!, 1))
    found(heat)
    toast(`已识别约${heat} kcal`)
  }
  useScreen().onUnload(() => {
    isGone = true
    request?.abort()
  })

  return { result, running, recognise }
}
