import { COPY_SIDES } from '@model/upload'
import { reactive } from 'vue'
import { addHolder } from './backKey'
import { checkServer, isOutOfReach, whenReconnected } from './connection'
import { modal } from './dialogs'
import { globalData } from './globalData'
import { saveFile } from './files'
import { signedInUser } from './storage'
import { currentLoading, hideLoading, showLoading, toast, toastDone } from './notice'
import { goesOnTo } from './permissions'
import { hasNativePart } from './plugins'
import { topScreen } from './router'
import { shareImage } from './share'
import { system } from './system'
import { BASE_URL, UNREACHED, isSignedOut, signOutIfStill } from '@/utils/requset'
import { drawableScale } from './capture'
import { SMALL_FILE, reencode } from './reencode'

/* Chooses, shrinks, uploads, shows and saves pictures. In a phone's browser the file field itself offers the album and the camera. */

/**
 * Runs one of the phone's own pickers or its scanner. For a few minutes the app then doesn't count as being in the background,
 * and doesn't lock.
 */
export async function asInternalAction<T>(action: () => Promise<T>): Promise<T> {
  const end = () => {
    globalData.isInternalAction = false
    removeEventListener('pointerdown', end, true)
  }
  globalData.isInternalAction = true
  // Not every browser reports that a picker was cancelled. But if the user touches the app, the picker must be closed.
  addEventListener('pointerdown', end, true)
  try {
    return await action()
  } finally {
    end()
  }
}

export interface ChooseOptions {
  count?: number
  /** "camera" opens the camera directly, if there is one. */
  source?: 'album' | 'camera'
  accept?: string
}

/** Returns the chosen files, but no more than `count`. The list is empty if the user cancels. */
export async function chooseFiles({ count = 1, source, accept = 'image/*' }: ChooseOptions = {}): Promise<File[]> {
  // What is chosen while a form is being saved would be lost when the form closes.
  if (topScreen.value?.isSaving.value) return []
  if (accept.startsWith('image/') && !(await goesOnTo(source === 'camera' ? 'CAMERA' : 'WRITE_EXTERNAL_STORAGE'))) return []
  const chosen = await asInternalAction(
    () =>
      new Promise<File[]>((done) => {
        const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple: count > 1 })
        if (source === 'camera') input.setAttribute('capture', 'environment')
        input.style.display = 'none'
        const finish = () => {
          input.remove()
          done([...(input.files ?? [])])
        }
        input.addEventListener('change', finish)
        input.addEventListener('cancel', finish)
        document.body.append(input)
        input.click()
      }),
  )
  const left = chosen.length - count
  // A toast would be replaced by the one about the upload.
  if (left > 0) await modal({ text: `这里还能放${count}张，选中的最后${left}张没有添加`, cancel: '', confirm: '知道了' })
  return chosen.slice(0, count)
}

/** A long screenshot can still be read, because only the shorter side counts. */
const SHORT_SIDE = 1536
/** How many seconds the phone may work on a picture. */
const PATIENCE = 10

/** Those during which the phone sleeps don't count. Otherwise it would wake up to a picture that seems to take too long. */
const awakeFor = (seconds: number) =>
  new Promise<void>((done) => {
    const watch = setInterval(() => {
      if (--seconds > 0) return
      clearInterval(watch)
      done()
    }, 1000)
  })

/** Makes a picture ready for a form. If the phone takes too long, it stays as it is. */
const prepare = (file: Blob) =>
  Promise.race([
    reencode(
      file,
      () => (file.size < SMALL_FILE ? undefined : 0.85),
      (width, height) => Math.min(SHORT_SIDE / Math.min(width, height), drawableScale(width, height)),
    ),
    awakeFor(PATIENCE).then(() => ({ blob: file, error: undefined })),
  ])

/** Returns the pictures that the user chooses. If one can't be used, the user is told why. */
export async function chooseImages(options?: ChooseOptions): Promise<Blob[]> {
  const files = await chooseFiles(options)
  const takesTime = files.length > 1 || files.some((file) => file.size >= SMALL_FILE)
  if (takesTime) showLoading('图片处理中...', true)
  const pictures: Blob[] = []
  let reason = ''
  // Phones don't have the memory for several large photos at a time.
  for (const file of files) {
    const { blob, error } = await prepare(file)
    if (error) reason = error
    else pictures.push(blob)
  }
  if (takesTime) hideLoading()
  const left = files.length - pictures.length
  if (left) await modal({ text: files.length > 1 ? `${left}张图片没有添加：${reason}` : reason, cancel: '', confirm: '知道了' })
  return pictures
}

interface UploadOptions {
  fields?: Record<string, string>
  onProgress?: (percent: number) => void
  signal?: AbortSignal
  end?: 'upload' | 'uploadAndCompress'
}

export interface UploadFailure {
  fileName?: undefined
  /** The message for the user. */
  error: string
  /** The HTTP status, or 0 if there was no reply. */
  status: number
  /** The server's own message. Undefined if the reply couldn't be read. */
  msg?: string
  /** Whether the connection has failed, so that the same picture may arrive if it's sent again. */
  isLost?: boolean
}

/** The stored file's name can be in any of these fields, depending on the server. */
interface UploadReply {
  code?: number | string
  msg?: string
  fileName?: string
  url?: string
  data?: string | { fileName?: string; url?: string }
}

/** Posts a picture to a path on the server. Returns the HTTP status, or 0 if there was no reply, and the reply if it is JSON. */
export function postPicture<T>(
  path: string,
  picture: Blob,
  { fields = {}, onProgress, signal }: UploadOptions = {},
): Promise<{ status: number; reply?: T | null }> {
  return new Promise((done) => {
    const form = new FormData()
    for (const [name, value] of Object.entries(fields)) form.append(name, value)
    form.append('file', picture, picture instanceof File ? picture.name : 'picture.jpg')
    const request = new XMLHttpRequest()
    request.open('POST', BASE_URL + path)
    const token = signedInUser()?.accessToken ?? ''
    request.setRequestHeader('token', token)
    request.setRequestHeader('userId', String(signedInUser()?.id ?? ''))
    request.upload.onprogress = ({ loaded, total }) => onProgress?.(Math.round((loaded / total) * 100))
    request.onloadend = () => {
      try {
        const reply = JSON.parse(request.responseText)
        if (isSignedOut(reply)) signOutIfStill(token)
        done({ status: request.status, reply })
      } catch {
        done({ status: request.status })
      }
    }
    signal?.addEventListener('abort', () => request.abort())
    request.send(form)
  })
}

/** Browsers send six requests at a time, which share the connection. With more uploads at once, each of them would hardly move. */
const AT_ONCE = 2
/** An upload is given up if it hasn't moved at this many looks in a row. While the phone sleeps, nobody looks. */
const LOOKS = 6
const LOOK_MS = 10_000
/** How long to wait each time before a picture is sent again whose connection was lost. */
const AGAIN_MS = [300, 1000, 2500]

let underWay = 0
const waiting: (() => void)[] = []
async function inTurn<T>(work: () => Promise<T>): Promise<T> {
  if (underWay < AT_ONCE) underWay++
  else await new Promise<void>((begin) => waiting.push(begin))
  try {
    return await work()
  } finally {
    const next = waiting.shift()
    if (next) next()
    else underWay--
  }
}

async function sendOnce(
  path: string,
  picture: Blob,
  { signal, onProgress, ...options }: UploadOptions,
): Promise<{ status: number; reply?: UploadReply | null; isLost: boolean; isStopped: boolean }> {
  if (signal?.aborted) return { status: 0, isLost: false, isStopped: true }
  const stop = new AbortController()
  const breakOff = () => stop.abort()
  signal?.addEventListener('abort', breakOff)
  let looks = 0
  const watch = setInterval(() => ++looks >= LOOKS && breakOff(), LOOK_MS)
  const { status, reply } = await postPicture<UploadReply>(path, picture, {
    ...options,
    signal: stop.signal,
    onProgress(percent) {
      looks = 0
      onProgress?.(percent)
    },
  })
  clearInterval(watch)
  signal?.removeEventListener('abort', breakOff)
  const isLost = (!status && !signal?.aborted) || UNREACHED.includes(status)
  return { status, reply, isLost, isStopped: stop.signal.aborted }
}

/**
 * Every picture is uploaded through this function. It returns the stored path, or why the upload has failed. An upload only
 * counts as done if the reply names the file. After a lost connection the picture is sent again, like other writes.
 */
export async function upload(
  picture: Blob,
  options: UploadOptions = {},
): Promise<{ fileName: string; error?: undefined; msg?: undefined; isLost?: undefined } | UploadFailure> {
  const { status, reply, isLost, isStopped } = await inTurn(async () => {
    const send = () => sendOnce(`common/${options.end ?? 'upload'}`, picture, options)
    let sent = await send()
    for (const ms of AGAIN_MS) {
      if (!sent.isLost || sent.isStopped) break
      await new Promise((done) => setTimeout(done, ms))
      sent = await send()
    }
    return sent
  })
  if (isLost) void checkServer()

  if (options.signal?.aborted && !status) return { error: '已取消', status }
  if (!status) return { error: isStopped ? '上传超时，请检查网络后重试' : '图片上传失败，请检查网络', status, isLost }
  if (!reply) return { error: '服务器返回异常，请重试', status, isLost }
  const { code = 200, msg = '', data } = reply
  const places = [reply.fileName, reply.url, ...(data && typeof data === 'object' ? [data.fileName, data.url] : [data])]
  const fileName = places.find((place) => typeof place === 'string' && place)
  return fileName && status < 300 && String(code) === '200' ? { fileName } : { error: msg || '图片上传失败', status, msg }
}

/** The same for a picture that the user waits for. If the connection fails, a tap sends it again. */
export async function uploadAwaited(picture: Blob, options?: UploadOptions): ReturnType<typeof upload> {
  const screen = topScreen.value
  const sent = await upload(picture, options)
  if (!sent.isLost || topScreen.value !== screen) return sent
  const sign = currentLoading.value
  hideLoading()
  const isAgain = await modal({ text: '网络连接中断，没有传完', confirm: '重试' })
  currentLoading.value = sign
  return isAgain ? uploadAwaited(picture, options) : sent
}

const CROSS = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round"><path d="m5 5 14 14M19 5 5 19"/></svg>',
)}`

/** Replaces a small copy once its original has arrived. The preview isn't told, because it would end a zoom. */
function sharpen(picture: HTMLImageElement) {
  const original = new Image()
  // In the meantime, another picture may have taken its place.
  original.onload = () => picture.src.startsWith(original.src) && (picture.src = original.src)
  original.onerror = checkServer
  original.src = picture.src.split('?')[0]!
}

let endPreview = () => {}
/**
 * Shows pictures in full screen, starting with the one at `startPosition`. Until an original has arrived, it shows the small copy that
 * is already on the screen.
 */
export async function previewImages(images: string[], startPosition = 0) {
  const [{ showImagePreview }] = await Promise.all([import('vant'), import('@/style/preview.css')])
  // The back key closes the preview, not the screen below it. A second tap opens it again.
  endPreview()
  const loaded = new Set([...document.images].map((image) => image.naturalWidth && image.getAttribute('src')))
  const copyOf = (url: string) => COPY_SIDES.map((side) => `${url}?side=${side}`).findLast((copy) => loaded.has(copy))
  const shown = reactive(images.map((url) => copyOf(url) ?? url))
  const preview = showImagePreview({
    images: shown,
    startPosition,
    closeable: true,
    closeIcon: CROSS,
    closeOnPopstate: false,
    onClose: () => endPreview(),
  })

  async function follow({ type, target }: Event) {
    if (!(target instanceof HTMLImageElement && target.closest('.van-image-preview'))) return
    if (type === 'load') return target.src.includes('?side=') && sharpen(target)
    const place = shown.indexOf(target.getAttribute('src')!)
    await checkServer()
    // Without an address, the preview shows that the picture is loading.
    if (isOutOfReach.value) shown[place] = ''
  }
  const closed = new AbortController()
  for (const type of ['load', 'error']) document.addEventListener(type, follow, { capture: true, signal: closed.signal })
  const stopAsking = whenReconnected(() => {
    document.querySelectorAll<HTMLImageElement>('.van-image-preview [src*="?side="]').forEach(sharpen)
    shown.forEach((url, i) => (shown[i] = url || images[i]!))
  })
  const letGo = addHolder({ close: () => preview?.close() })
  endPreview = () => {
    closed.abort()
    stopAsking()
    letGo()
  }
}

/**
 * On an iPhone a web page can only save a picture to the album through the share menu. That menu only opens right after a tap,
 * and making the picture may have taken too long.
 */
async function saveOnIphone(picture: Blob, name: string): Promise<boolean> {
  const offer = () => asInternalAction(() => shareImage(picture))
  let outcome = await offer()
  if (outcome === 'failed') {
    if (!(await modal({ title: '图片已生成', text: '点“保存”，再选“存储图像”，它就在相册里了。', confirm: '保存' }))) return false
    outcome = await offer()
  }
  if (outcome === 'unable') {
    saveFile(picture, name)
    toast('下载后的图片在“文件”App里，可从那里存到相册', { ms: 5000 })
  } else if (outcome === 'failed') toast('图片保存失败')
  return outcome === 'shared' || outcome === 'unable'
}

/** Saves a picture to the phone's album. In a browser it is downloaded. */
export async function saveToAlbum(picture: Blob, name = `tessaly-${Date.now()}.png`, done = '已保存'): Promise<boolean> {
  if (system.platform === 'ios' && !hasNativePart()) return saveOnIphone(picture, name)
  if (!(await goesOnTo('WRITE_EXTERNAL_STORAGE'))) return false
  try {
    saveFile(picture, name)
    toastDone(done)
    return true
  } catch {
    toast('图片保存失败')
    return false
  }
}
