import { closeSync, openSync, readFileSync, readSync } from 'node:fs'
import { imageSize } from 'image-size'

const HEAD = 64 * 1024
const MOST_SEGMENTS = 500

/** In a JPEG, the size comes after the notes. These may be long, but they say how long they are. */
function endOfNotes(bytes: Buffer): number {
  // The library expects the first segment, and skips the others in the same way.
  if (bytes[0] !== 0xff || bytes[1] !== 0xd8) return 0
  let at = 2
  for (let count = 0; count < MOST_SEGMENTS && bytes[at] === 0xff && at + 4 <= bytes.length; count++) at += 2 + bytes.readUInt16BE(at + 2)
  return at
}

/**
 * The type and the size of a picture. Throws if it isn't one. The library only gets the start, because it would search other data
 * byte by byte.
 */
export const pictureSize = (bytes: Buffer) => imageSize(bytes.subarray(0, endOfNotes(bytes) + HEAD))

/** The start of a picture or a video, which shows the type and usually the size. */
export function startOf(file: string): Buffer {
  const start = Buffer.alloc(256 * 1024)
  const opened = openSync(file, 'r')
  try {
    return start.subarray(0, readSync(opened, start))
  } finally {
    closeSync(opened)
  }
}

/** The same for a file. */
export function pictureSizeOf(file: string) {
  try {
    return pictureSize(startOf(file))
  } catch {
    return pictureSize(readFileSync(file))
  }
}
