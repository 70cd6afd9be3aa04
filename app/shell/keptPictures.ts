import { shallowReactive } from 'vue'
import { toast } from './notice'
import { phoneStore } from './phoneStore'

const FOLDER = '_doc/kept/'
/** Shown while a picture is being read. */
export const BLANK = "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg'/%3E"
const urls = shallowReactive(new Map<string, string>())
const asked = new Set<string>()

export const isKeptPicture = (path: string) => path.startsWith(FOLDER)

/**
 * Stores a picture for a book that only exists on the phone. Returns the path to keep in the record, which `pictureUrl` can show
 * like any other. If the phone refuses, it tells the user and returns undefined.
 */
export async function keepPicture(picture: Blob): Promise<string | undefined> {
  const path = `${FOLDER}${Date.now()}-${Math.random().toString(36).slice(2)}`
  try {
    // The bytes are copied, because a chosen file may only refer to the album.
    const copy = { type: picture.type, bytes: await picture.arrayBuffer() }
    await phoneStore.write(path, (_, table) => table.put(copy, path))
    return path
  } catch (error) {
    console.error('存储失败', error)
    toast('图片保存失败')
    return undefined
  }
}

/** Deletes pictures after the record that contained them was changed or deleted. Other paths are ignored. */
export async function dropPictures(paths: readonly string[]) {
  for (const path of paths.filter(isKeptPicture)) {
    await phoneStore.write(path, (_, table) => table.delete(path)).catch(console.error)
    URL.revokeObjectURL(urls.get(path) ?? '')
    urls.set(path, '')
  }
}

/** Returns the picture, or undefined if it is gone. */
export async function readPicture(path: string): Promise<Blob | undefined> {
  const copy = (await phoneStore.read(path)) as { type: string; bytes: ArrayBuffer } | undefined
  return copy && new Blob([copy.bytes], { type: copy.type })
}

/** Returns a blank picture at first. Once the real one is read, what shows it is drawn again. "" if it is gone. */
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
