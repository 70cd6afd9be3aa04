/** A picture on the canvas, with its size, the position of its middle, and its rotation in degrees. */
export interface CanvasItem {
  url: string
  w: number
  h: number
  x: number
  y: number
  rotate: number
}

/** The side of the canvas in its own units, whatever its size on the screen. */
export const CANVAS_SIDE = 300
const BOX = 100
/** The order of the nine boxes: first the middle one, then those below and above it, then the sides. */
const PLACES = [4, 7, 1, 3, 5, 6, 8, 0, 2]

/**
 * Creates the item for a picture when there are already `count` others. It is fitted into a box, and doesn't cover any of the
 * last eight.
 */
export function newItem(url: string, { width, height }: { width: number; height: number }, count: number): CanvasItem {
  const factor = BOX / Math.max(width, height)
  const place = PLACES[count % PLACES.length]!
  return { url, w: width * factor, h: height * factor, x: ((place % 3) + 0.5) * BOX, y: (Math.floor(place / 3) + 0.5) * BOX, rotate: 0 }
}
