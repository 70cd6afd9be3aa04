import { clamp, round } from '@model/decimal'
import { type Ref, reactive } from 'vue'
import { keyboardHeight } from '@/shell/keyboard'
import type { MindNode } from './map'

interface Point {
  x: number
  y: number
}

/** A finger that moves less than this is tapping. */
const TAP = 5
/** A child is at least this far to the right of its parent. */
const LEAST_GAP = 50
const MARGIN = 12
/** The width of a node with a short text. */
const WIDTH = 104

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y)
const midway = (a: Point, b: Point) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** The position of the map in its area, and what the fingers do with it. One finger drags a node or the map, and two zoom. */
export function useMapView(area: Readonly<Ref<HTMLElement | null>>, root: MindNode, tappedBeside: () => void) {
  /** `x` and `y` are how far the map was moved, in pixels. It only `glides` if no finger moves it. */
  const view = reactive({ x: 0, y: 0, scale: 1, glides: false })
  const fingers = new Map<number, Point>()
  let held: MindNode | undefined
  let hasMoved = false

  function pointOf({ clientX, clientY }: PointerEvent): Point {
    const { left, top } = area.value!.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }

  function down(event: PointerEvent) {
    hasMoved = fingers.size > 0
    fingers.set(event.pointerId, pointOf(event))
  }

  function move(event: PointerEvent) {
    const from = fingers.get(event.pointerId)
    if (!from) return
    const to = pointOf(event)
    if (!hasMoved && distance(from, to) < TAP) return
    hasMoved = true
    view.glides = false
    area.value!.setPointerCapture(event.pointerId)
    fingers.set(event.pointerId, to)
    const other = [...fingers].find(([id]) => id !== event.pointerId)?.[1]
    if (other) pinch(other, from, to)
    else if (held) {
      held.x += (to.x - from.x) / view.scale
      held.y += (to.y - from.y) / view.scale
      if (held !== root) held.x = Math.max(LEAST_GAP, held.x)
    } else Object.assign(view, { x: view.x + to.x - from.x, y: view.y + to.y - from.y })
  }

  /** Zooms so that the point at `from` moves to `to`. */
  function rescale(wanted: number, from: Point, to = from) {
    const scale = clamp(wanted, 0.5, 2)
    for (const axis of ['x', 'y'] as const) view[axis] = to[axis] - ((from[axis] - view[axis]) * scale) / view.scale
    view.scale = scale
  }

  /** The point between the fingers stays there. */
  function pinch(still: Point, from: Point, to: Point) {
    held = undefined
    rescale((view.scale * distance(still, to)) / (distance(still, from) || 1), midway(still, from), midway(still, to))
  }

  /** Where the corner of the map is at first. */
  const middle = () => ({ x: area.value!.clientWidth / 2, y: innerHeight / 2 })

  /** What the user looks at stays in the middle, however far the map was moved. */
  function zoom(by: number) {
    view.glides = false
    rescale(round(view.scale + by, 1), middle())
  }

  function up({ pointerId }: PointerEvent) {
    if (fingers.delete(pointerId) && !hasMoved && !held) tappedBeside()
    held = undefined
  }

  return {
    view,
    touches: {
      pointerdown: down,
      pointermove: move,
      pointerup: up,
      pointercancel: up,
      pointerleave: up,
      // Otherwise the browser would treat the movement as scrolling, and ignore the next tap.
      touchmove: (event: TouchEvent) => hasMoved && event.preventDefault(),
    },
    /** The finger that has just touched the screen drags this node, not the map. */
    hold: (node: MindNode) => void (held = node),
    zoom,
    reset: (glides = true) => Object.assign(view, { ...middle(), scale: 1, glides }),
    /** Moves a new child, which isn't drawn yet, down to where it hides no other node. */
    makeRoom(child: MindNode, parent: MindNode) {
      const boxOf = (node: Element) => node.getBoundingClientRect()
      const boxes = [...area.value!.querySelectorAll('[data-node]')].map(boxOf)
      const { right, top, height } = boxOf(area.value!.querySelector(`[data-node="${parent.id}"]`)!)
      const left = right + child.x * view.scale
      const isHidden = (box: DOMRect) =>
        left < box.right && box.left < left + WIDTH * view.scale && Math.abs(box.top - top - child.y * view.scale) < height
      while (boxes.some(isHidden)) child.y += 70
    },
    /** Moves the map just enough to show the node. */
    reveal({ id }: MindNode) {
      const frame = area.value!.getBoundingClientRect()
      const box = area.value!.querySelector(`[data-node="${id}"]`)!.getBoundingClientRect()
      // The position is measured from the corner of the map, which may still be moving.
      const corner = area.value!.firstElementChild!.getBoundingClientRect()
      const within = (pan: number, start: number, end: number, room: number) => clamp(pan, MARGIN - start, room - MARGIN - end)
      view.x = within(view.x, box.left - corner.left, box.right - corner.left, frame.width)
      view.y = within(view.y, box.top - corner.top, box.bottom - corner.top, frame.height - keyboardHeight.value)
      view.glides = true
    },
  }
}
