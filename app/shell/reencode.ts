import { MAX_PIXELS, MAX_UPLOAD_BYTES } from '@model/upload'
import { drawableScale } from './capture'

/*
 * Every chosen picture passes through here. A still one becomes an upright JPEG or PNG that doesn't tell where it was taken. A
 * moving one stays as it is.
 */

const MOVING = /^(GIF8|RIFF.{4}WEBP.*ANIM|.PNG.*acTL)/s
const JPEG = /^\xff\xd8/
const JPEG_OR_PNG = /^(\xff\xd8|.PNG)/s
/** What the server takes. */
const STORABLE = /^(\xff\xd8|.PNG|GIF8|BM|RIFF.{4}WEBP)/s

const UNREADABLE = '这台设备读不了这种图片，请换成JPG或PNG'

/** A JPEG of this quality looks like the original. */
const FAITHFUL = 0.9
/** Drawings up to this size stay PNGs, which keep sharp edges and transparent parts. In bytes. */
export const SMALL_FILE = 600_000

/**
 * Draws a picture in another size, and returns it as a JPEG, or as a PNG if no quality is given. Undefined if the phone can't draw
 * one that is so large.
 */
export async function redraw(picture: HTMLImageElement | HTMLCanvasElement, scale: number, quality?: number) {
  // Rounding up could exceed the server's limit, but an imprecise product mustn't cost a pixel.
  const [width, height] = [picture.width, picture.height].map((side) => Math.floor(side * scale + 0.001))
  if (!width || !height) return undefined
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const drawing = canvas.getContext('2d')!
  // In a JPEG, transparent parts would be black.
  drawing.fillStyle = '#fff'
  drawing.fillRect(0, 0, canvas.width, canvas.height)
  // A canvas that is too large for an iPhone just stays empty.
  if (!drawing.getImageData(0, 0, 1, 1).data[3]) return undefined
  if (!quality) drawing.clearRect(0, 0, canvas.width, canvas.height)
  drawing.imageSmoothingQuality = 'high'
  drawing.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, quality ? 'image/jpeg' : 'image/png', quality))
  // Otherwise an iPhone keeps the memory for a while, and has none left for the next pictures.
  canvas.width = canvas.height = 0
  return blob ?? undefined
}

/** Browsers show an image upright, and don't need the memory for all of its pixels to draw it smaller. */
const load = (url: string) =>
  new Promise<HTMLImageElement>((done, fail) => {
    const picture = new Image()
    picture.onload = () => done(picture)
    picture.onerror = fail
    picture.src = url
  })

interface Reencoded {
  blob: Blob
  /** 0 if the phone can't read the picture. */
  width: number
  height: number
  /** Why the picture can't be used. */
  error?: string
}

/**
 * Encodes a picture again, with a quality that depends on its longer side. Without one it only changes if it has to. It keeps its
 * size unless `scaleFor` returns less than 1, or the server or the phone can't handle so many pixels.
 */
export async function reencode(
  file: Blob,
  qualityFor: (longSide: number) => number | undefined,
  scaleFor: (width: number, height: number) => number = () => 1,
): Promise<Reencoded> {
  const start = new TextDecoder('latin1').decode(await file.slice(0, SMALL_FILE).arrayBuffer())
  const unchanged = { blob: file, width: 0, height: 0 }
  const url = URL.createObjectURL(file)
  try {
    const picture = await load(url)
    const { width, height } = picture
    Object.assign(unchanged, { width, height })
    if (MOVING.test(start)) return unchanged

    const quality = qualityFor(Math.max(width, height))
    const scale = Math.min(1, scaleFor(width, height), Math.sqrt(MAX_PIXELS / (width * height)))
    const mayStay = scale === 1 && JPEG_OR_PNG.test(start) && !/exif/i.test(start)
    if (mayStay && !quality) return unchanged
    const isDrawing = !quality && !JPEG.test(start) && file.size < SMALL_FILE
    for (const size of [scale, Math.min(scale, drawableScale(width, height))]) {
      const png = isDrawing && (await redraw(picture, size))
      const blob = png && png.size < SMALL_FILE ? png : await redraw(picture, size, quality ?? FAITHFUL)
      if (blob && blob.size <= MAX_UPLOAD_BYTES) return mayStay && file.size <= blob.size ? unchanged : { blob, width, height }
    }
  } catch {
    // The browser can't read it.
  } finally {
    URL.revokeObjectURL(url)
  }
  return STORABLE.test(start) ? unchanged : { ...unchanged, error: UNREADABLE }
}
