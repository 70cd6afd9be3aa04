const PIECES = 30
const COLOURS = ['#F0645A', '#4D96F0', '#FFC93C', '#5FC27E', '#FF8FB8', '#A47BE8']
const POPPER_MS = 300
const BURST_MS = 1500

const between = (from: number, to: number) => from + (to - from) * Math.random()
let burst: HTMLElement | undefined

function pointOf(at: MouseEvent | Element) {
  // A click from the keyboard has no position.
  if (at instanceof MouseEvent && at.detail) return { x: at.clientX, y: at.clientY }
  const { x, y, width, height } = (at instanceof Element ? at : (at.target as Element)).getBoundingClientRect()
  return { x: x + width / 2, y: y + height / 2 }
}

function addTo(parent: HTMLElement, style: string) {
  const element = parent.appendChild(document.createElement('i'))
  element.style.cssText = `position: absolute; opacity: 0; font-style: normal; translate: -50% -50%; ${style}`
  return element
}

/** The piece flies up quickly, then sinks a little and fades. */
function throwPiece(from: HTMLElement, n: number) {
  const shape = n % 3 ? 'width: 6px; height: 11px; border-radius: 2px' : 'width: 7px; height: 7px; border-radius: 50%'
  const [angle, distance, turn] = [(between(-135, -45) * Math.PI) / 180, between(60, 150), between(0, 360)]
  const [x, y] = [Math.cos(angle) * distance, Math.sin(angle) * distance]
  addTo(from, `${shape}; background: ${COLOURS[n % COLOURS.length]}`).animate(
    [
      { transform: 'scale(0.4)', opacity: 1, easing: 'cubic-bezier(0.1, 0.8, 0.3, 1)' },
      { transform: `translate(${x}px, ${y}px) rotate(${turn}deg)`, opacity: 1, offset: 0.6, easing: 'ease-in' },
      { transform: `translate(${x * 1.15}px, ${y + 30}px) rotate(${turn + 120}deg)`, opacity: 0 },
    ],
    { delay: between(0, 100), duration: between(600, 1000) },
  )
}

/**
 * A burst of confetti above everything, from a tap or from the middle of an element: `@click="celebrate($event)"`. It doesn't
 * block taps, replaces one that is still flying, and isn't shown if the user prefers less motion. It goes well with `playSound`
 * and `vibrate`.
 */
export function celebrate(at: MouseEvent | Element) {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
  const { x, y } = pointOf(at)
  burst?.remove()
  const layer = (burst = document.body.appendChild(document.createElement('div')))
  layer.className = 'confetti'
  layer.ariaHidden = 'true'
  layer.style.cssText = 'position: fixed; inset: 0; z-index: 40; overflow: hidden; pointer-events: none'
  const origin = addTo(layer, `left: ${x}px; top: ${y}px; opacity: 1`)
  for (let n = 0; n < PIECES; n++) throwPiece(origin, n)

  const popper = addTo(origin, 'font-size: 26px')
  popper.textContent = '🎊'
  popper.animate({ transform: ['scale(0.3)', 'scale(1.25) rotate(-12deg)', 'scale(1)'], opacity: [1, 1, 0] }, POPPER_MS)
  setTimeout(() => layer.remove(), BURST_MS)
}
