import { ref } from 'vue'
import { ask } from '@/shell/dialogs'
import { saveFile } from '@/shell/files'
import { toast } from '@/shell/notice'
import { storeLink } from '@/shell/openUrl'
import { system } from '@/shell/system'

/** How many percent of the package are loaded. Undefined if nothing is being loaded. */
export const updateProgress = ref<number>()

/** Opens the app store on iOS. Elsewhere it downloads the newest package and passes it to the phone. */
export async function updateApp(url: string, sha256: string, whenEmpty = '下载地址为空') {
  if (system.platform === 'ios') {
    if (!storeLink || !window.open(storeLink)) toast('请手动前往App Store更新')
    return
  }
  if (!url) return toast(whenEmpty)
  try {
    updateProgress.value = 0
    void ask((await import('@/components/screen/UpdateProgress.vue')).default)
    saveFile(await fetchPackage(url, sha256), url.split('/').pop()!)
  } catch {
    toast('下载失败，请重试')
  } finally {
    updateProgress.value = undefined
  }
}

/** The package may only be installed if nobody can have changed it on the way: it has to come over https and match the server's hash. */
async function fetchPackage(url: string, sha256: string): Promise<Blob> {
  if (!/^https:/.test(url)) throw new Error('not https')
  const reply = await fetch(url)
  if (!reply.ok || !reply.body) throw new Error(`status ${reply.status}`)
  const size = Number(reply.headers.get('content-length')) || Infinity
  const parts: BlobPart[] = []
  let received = 0
  const reader = reply.body.getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    parts.push(part.value as Uint8Array<ArrayBuffer>)
    received += part.value.length
    updateProgress.value = Math.min(100, Math.round((received / size) * 100))
  }
  const file = new Blob(parts)
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', await file.arrayBuffer()))
  const hex = [...digest].map((byte) => byte.toString(16).padStart(2, '0')).join('')
  if (hex !== sha256.toLowerCase()) throw new Error('another package than the server names')
  return file
}
