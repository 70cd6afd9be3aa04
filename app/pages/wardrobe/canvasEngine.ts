import { clamp } from '@model/decimal'
import Konva from 'konva/lib/Core'
import { Image as Picture } from 'konva/lib/shapes/Image'
import { Rect } from 'konva/lib/shapes/Rect'
import { Transformer } from 'konva/lib/shapes/Transformer'
import { isKeptPicture, readPicture } from '@/shell/keptPictures'
import { CANVAS_SIDE, type CanvasItem, newItem } from './canvasItems'

/** The size of the finished picture, in pixels. */
const PICTURE_SIDE = 1200
/** The limits for an item's longer side. Its middle also stays on the canvas, so that the user can always reach it again. */
const [SMALLEST, LARGEST] = [24, CANVAS_SIDE * 2]

/** The address of a stored picture, or of one that is only on the phone. */
async function load(url: string): Promise<HTMLImageElement> {
  const kept = isKeptPicture(url) && (await readPicture(url))
  const address = kept ? URL.createObjectURL(kept) : url
  const image = new Image()
  // Without this the canvas can't be exported if the server has another address.
  image.crossOrigin = 'anonymous'
  await new Promise((done, fail) => {
    image.addEventListener('load', done)
    image.addEventListener('error', () => fail(new Error(`Can't read the picture ${url}`)))
    image.src = address
  })
  if (kept) URL.revokeObjectURL(address)
  return image
}

const itemOf = (picture: Picture): CanvasItem => ({
  url: picture.getAttr('url'),
  w: picture.width() * picture.scaleX(),
  h: picture.height() * picture.scaleY(),
  ...picture.position(),
  rotate: picture.rotation(),
})

/** The middle between two fingers, their distance, and the angle of the line between them. */
function gripOf(touches: TouchList) {
  const [a, b] = [touches[0]!, touches[1]!]
  const [dx, dy] = [b.clientX - a.clientX, b.clientY - a.clientY]
  return { x: a.clientX + dx / 2, y: a.clientY + dy / 2, span: Math.hypot(dx, dy) || 1, angle: (Math.atan2(dy, dx) * 180) / Math.PI }
}

/**
 * Pictures on a white square. One finger or the mouse moves a picture. Two fingers, or the handles of the chosen picture, resize
 * and turn it. `changed` gets the items, from the lowest to the highest, and whether one is chosen.
 */
export function openCanvas(container: HTMLDivElement, changed: (items: CanvasItem[], hasChosen: boolean) => void) {
  const stage = new Konva.Stage({ container, width: CANVAS_SIDE, height: CANVAS_SIDE })
  const [sheet, tools] = [new Konva.Layer(), new Konva.Layer()]
  const colour = getComputedStyle(container).getPropertyValue('--brand')
  const handles = new Transformer({
    enabledAnchors: ['top-left', 'top-right', 'bottom-left', 'bottom-right'],
    flipEnabled: false,
    rotateAnchorOffset: 28,
    rotationSnaps: [0, 90, 180, 270],
    anchorSize: 16,
    anchorCornerRadius: 8,
    anchorStroke: colour,
    anchorStrokeWidth: 2,
    borderStroke: colour,
    anchorStyleFunc: (anchor) => anchor.hitStrokeWidth(20),
    boundBoxFunc(before, box) {
      const side = Math.max(box.width, box.height) / stage.scaleX()
      return side < SMALLEST - 1 || side > LARGEST + 1 ? before : box
    },
  })
  stage.add(sheet.add(new Rect({ width: CANVAS_SIDE, height: CANVAS_SIDE, fill: '#fff' })), tools.add(handles))

  const fitting = new ResizeObserver(() => {
    const side = container.clientWidth
    if (side) stage.size({ width: side, height: side }).scale({ x: side / CANVAS_SIDE, y: side / CANVAS_SIDE })
  })
  fitting.observe(container)

  const pictures = () => sheet.find<Picture>('Image')
  const chosen = () => handles.nodes()[0] as Picture | undefined
  const tell = () => changed(pictures().map(itemOf), !!chosen())
  const moveTo = (picture: Picture, x: number, y: number) => picture.position({ x: clamp(x, 0, CANVAS_SIDE), y: clamp(y, 0, CANVAS_SIDE) })

  function choose(picture?: Picture) {
    picture?.moveToTop()
    handles.nodes(picture ? [picture] : [])
    tell()
  }

  function put({ url, w, h, x, y, rotate }: CanvasItem, image: HTMLImageElement) {
    const picture = new Picture({ image, x, y, width: w, height: h, offsetX: w / 2, offsetY: h / 2, rotation: rotate, draggable: true })
    picture.setAttr('url', url)
    picture.on('dragmove transformend', () => moveTo(picture, picture.x(), picture.y())).on('dragend transformend', tell)
    sheet.add(picture)
  }

  // A second finger always belongs to the chosen picture, wherever it touches the screen.
  stage.on('mousedown touchstart', ({ target, evt }) => {
    const isSecond = 'touches' in evt && evt.touches.length > 1 && chosen()
    if (!isSecond && target instanceof Picture && target !== chosen()) choose(target)
  })
  stage.on('click tap', ({ target }) => !wasPinched && target.getLayer() === sheet && !(target instanceof Picture) && choose())

  let grip: ReturnType<typeof gripOf> | undefined
  let wasPinched = false
  function pinch({ touches, type }: TouchEvent) {
    const [picture, before] = [chosen(), grip]
    if (type === 'touchstart' && touches.length === 1) wasPinched = false
    grip = picture && touches.length === 2 ? gripOf(touches) : undefined
    if (!picture || !grip) return before && tell()
    wasPinched = true
    for (const held of pictures()) held.stopDrag()
    handles.stopTransform()
    if (!before) return
    const side = Math.max(picture.width(), picture.height())
    const scale = clamp((picture.scaleX() * grip.span) / before.span, SMALLEST / side, LARGEST / side)
    picture.scale({ x: scale, y: scale }).rotate(grip.angle - before.angle)
    moveTo(picture, picture.x() + (grip.x - before.x) / stage.scaleX(), picture.y() + (grip.y - before.y) / stage.scaleX())
  }
  for (const type of ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const)
    container.addEventListener(type, pinch, { passive: true })

  return {
    /** Adds all pictures in their order, or none if one can't be loaded. */
    async add(urls: string[]) {
      const images = await Promise.all(urls.map(load))
      images.forEach((image, i) => put(newItem(urls[i]!, image, pictures().length), image))
      choose(pictures().at(-1))
    },
    /** Restores the items whose pictures can still be loaded. */
    async restore(items: CanvasItem[]) {
      const images = await Promise.all(items.map(({ url }) => load(url).catch(() => undefined)))
      images.forEach((image, i) => image && put(items[i]!, image))
      tell()
    },
    removeChosen() {
      chosen()?.destroy()
      choose()
    },
    /** Makes a picture of the canvas, without the handles. */
    render: () =>
      new Promise<Blob | null>((done) =>
        sheet.toCanvas({ x: 0, y: 0, ...stage.size(), pixelRatio: PICTURE_SIDE / stage.width() }).toBlob(done, 'image/jpeg', 0.92),
      ),
    close() {
      fitting.disconnect()
      stage.destroy()
    },
  }
}
