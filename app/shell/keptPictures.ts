import { shallowReactive } from 'vue'
import { toast } from './notice'
import { phoneStore } from './phoneStore'

const FOLDER = '_doc/kept/'
/** Stands in while a picture is read. */
const BLANK = "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg'/%3E"
const urls = shallowReactive(new Map<string, string>())
const asked = new Set<string>()

export const isKeptPicture = (path: string) => path.startsWith(FOLDER)

/**
 * Keeps a picture of a phone-only book. Answers the lasting path to store in the record, which `pictureUrl` shows
 * like any other; undefined, and the user is told, when the phone refuses.
 */
export async function keepPicture(picture: Blob): Promise<string | undefined> {
  const path = `${FOLDER}${Date.now()}-${Math.random().toString(36).slice(2)}`
  try {
    // Its bytes: a chosen file may only point into the album.
    const copy = { type: picture.type, bytes: await picture.arrayBuffer() }
    await phoneStore.write(path, (_, table) => table.put(copy, path))
    return path
  } catch (error) {
    console.error('存储失败', error)
    toast('图片保存失败')
    return undefined
  }
}

/** Gives their space back, after the record that named them was changed or deleted. Other paths are passed over. */
export async function dropPictures(paths: readonly string[]) {
  for (const path of paths.filter(isKeptPicture)) {
    await phoneStore.write(path, (_, table) => table.delete(path)).catch(console.error)
    URL.revokeObjectURL(urls.get(path) ?? '')
    urls.set(path, '')
  }
}

/** The picture itself; undefined when it is gone. */
export async function readPicture(path: string): Promise<Blob | undefined> {
  const copy = (await phoneStore.read(path)) as { type: string; bytes: ArrayBuffer } | undefined
  return copy && new Blob([copy.bytes], { type: copy.type })
}

/** A blank at first, and whatever shows it is drawn again once it is read; "" when it is gone. */
export function keptPictureUrl(path: string): string {
  if (!asked.has(path)) {
    asked.add(path)
    readPicture(path).then(
      (picture) => urls.set(path, picture ? URL.createObjectURL(picture) : ''),
      () => asked.delete(path),
    )
  }
  return urls.get(path) ?? BLANK
}
