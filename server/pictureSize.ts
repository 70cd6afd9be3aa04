import { closeSync, openSync, readFileSync, readSync } from 'node:fs'
import { imageSize } from 'image-size'

const HEAD = 64 * 1024
const MOST_SEGMENTS = 500

/** A JPEG tells its size behind its notes, which may be long, but say how long they are. */
function endOfNotes(bytes: Buffer): number {
  // The reader takes the first segment for granted, and steps through the others as this does.
  if (bytes[0] !== 0xff || bytes[1] !== 0xd8) return 0
  let at = 2
  for (let count = 0; count < MOST_SEGMENTS && bytes[at] === 0xff && at + 4 <= bytes.length; count++) at += 2 + bytes.readUInt16BE(at + 2)
  return at
}

/** Type and size of a picture; throws when it is none. The reader gets the head only: it would search junk byte by byte. */
export const pictureSize = (bytes: Buffer) => imageSize(bytes.subarray(0, endOfNotes(bytes) + HEAD))

/** Of a picture or a video, what tells its kind, and mostly its size too. */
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
