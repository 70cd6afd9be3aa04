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
/** A child stays this far to the right of its parent. */
const LEAST_GAP = 50
const MARGIN = 12

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y)
const midway = (a: Point, b: Point) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** How the map lies in its area, and what fingers do with it: one drags a node or the map, two zoom. */
export function useMapView(area: Readonly<Ref<HTMLElement | null>>, root: MindNode, tappedBeside: () => void) {
  /** `x` and `y` are the pan, in pixels of the screen; only one that no finger makes `glides`. */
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

  /** What lay at `from` comes to lie at `to`. */
  function rescale(wanted: number, from: Point, to = from) {
    const scale = clamp(wanted, 0.5, 2)
    for (const axis of ['x', 'y'] as const) view[axis] = to[axis] - ((from[axis] - view[axis]) * scale) / view.scale
    view.scale = scale
  }

  /** What lies midway between the fingers stays there. */
  function pinch(still: Point, from: Point, to: Point) {
    held = undefined
    rescale((view.scale * distance(still, to)) / (distance(still, from) || 1), midway(still, from), midway(still, to))
  }

  /** Where the map's corner stands at first. */
  const middle = () => ({ x: area.value!.clientWidth / 2, y: innerHeight / 2 })

  /** What is being looked at stays in the middle, however far the map was panned. */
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
      // Left to the browser, a flick runs on unseen and swallows the next tap.
      touchmove: (event: TouchEvent) => hasMoved && event.preventDefault(),
    },
    /** The finger that is coming down drags this node, not the map. */
    hold: (node: MindNode) => void (held = node),
    zoom,
    reset: (glides = true) => Object.assign(view, { ...middle(), scale: 1, glides }),
    /** Pans as little as brings the node into sight. */
    reveal({ id }: MindNode) {
      const frame = area.value!.getBoundingClientRect()
      const box = area.value!.querySelector(`[data-node="${id}"]`)!.getBoundingClientRect()
      // Measured from the map's corner, which may still be gliding.
      const corner = area.value!.firstElementChild!.getBoundingClientRect()
      const within = (pan: number, start: number, end: number, room: number) => clamp(pan, MARGIN - start, room - MARGIN - end)
      view.x = within(view.x, box.left - corner.left, box.right - corner.left, frame.width)
      view.y = within(view.y, box.top - corner.top, box.bottom - corner.top, frame.height - keyboardHeight.value)
      view.glides = true
    },
  }
}
