/** A picture on the outfit canvas: its size, the place of its middle, and its turn in degrees. */
export interface CanvasItem {
  url: string
  w: number
  h: number
  x: number
  y: number
  rotate: number
}

/** The canvas's side in its own units, however large it is shown. */
export const CANVAS_SIDE = 300
const BOX = 100
/** Of three by three boxes: the middle one first, then below and above it, then the sides. */
const PLACES = [4, 7, 1, 3, 5, 6, 8, 0, 2]

/** The item for a picture that joins `count` others: fitted into a box, and where it covers none of the last eight. */
export function newItem(url: string, { width, height }: { width: number; height: number }, count: number): CanvasItem {
  const factor = BOX / Math.max(width, height)
  const place = PLACES[count % PLACES.length]!
  return { url, w: width * factor, h: height * factor, x: ((place % 3) + 0.5) * BOX, y: (Math.floor(place / 3) + 0.5) * BOX, rotate: 0 }
}
