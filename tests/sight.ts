import type { Page } from 'playwright-core'

/**
 * Finds what people with sharp eyes or with a screen reader would complain about on the open page: text with a contrast of less
 * than 4.5 (or 3 for placeholders, days of other months and future days), buttons inside buttons, and buttons without a name.
 * Text on pictures isn't checked.
 */
export const stumbles = (page: Page) =>
  page.evaluate(() => {
    type Colour = [red: number, green: number, blue: number, alpha: number]
    const pen = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!
    const known = new Map<string, Colour>()
    function read(css: string): Colour {
      if (!known.has(css)) {
        pen.clearRect(0, 0, 1, 1)
        pen.fillStyle = css
        pen.fillRect(0, 0, 1, 1)
        const [red, green, blue, alpha] = pen.getImageData(0, 0, 1, 1).data
        known.set(css, [red!, green!, blue!, alpha! / 255])
      }
      return known.get(css)!
    }
    const over = ([red, green, blue, alpha]: Colour, below: Colour): Colour => [
      red * alpha + below[0] * (1 - alpha),
      green * alpha + below[1] * (1 - alpha),
      blue * alpha + below[2] * (1 - alpha),
      1,
    ]
    const light = (colour: Colour) => {
      const [red, green, blue] = colour.map((part) => (part > 10 ? ((part / 255 + 0.055) / 1.055) ** 2.4 : part / 3295)) as Colour
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05
    }
    const opacityOf = (element: Element | null): number =>
      element ? Number(getComputedStyle(element).opacity) * opacityOf(element.parentElement) : 1

    /** The background colours behind an element's text, the topmost first. Undefined if there is a picture among them. */
    function layersOf(element: Element): Colour[] | undefined {
      if (element.matches('img, canvas, video')) return undefined
      const layers: Colour[] = []
      for (const part of ['::before', null]) {
        const { content, position, zIndex, backgroundColor, backgroundImage, backgroundSize } = getComputedStyle(element, part)
        if (part && (content === 'none' || position !== 'absolute' || zIndex !== '-1')) continue
        if (backgroundImage.includes('url(')) return undefined
        const stops = backgroundSize === 'auto' ? (backgroundImage.match(/(rgba?|color|oklch)\([^()]*\)/g) ?? []).map(read) : []
        if (stops.length) layers.push([0, 1, 2, 3].map((i) => stops.reduce((sum, stop) => sum + stop[i]!, 0) / stops.length) as Colour)
        layers.push(read(backgroundColor))
      }
      const opacity = opacityOf(element)
      return layers.map(([red, green, blue, alpha]) => [red, green, blue, alpha * opacity])
    }
    function groundOf(element: Element, x: number, y: number): Colour | undefined {
      const pile = document.elementsFromPoint(x, y)
      const place = pile.indexOf(element)
      const hides = (one: Element) => layersOf(one)?.some(([, , , alpha]) => alpha > 0.8) ?? true
      if (place < 0 || pile.slice(0, place).some(hides)) return undefined
      const layers: Colour[] = []
      for (const one of pile.slice(place)) {
        const own = layersOf(one)
        if (!own) return undefined
        layers.push(...own)
        if (own.some(([, , , alpha]) => alpha > 0.99)) break
      }
      return layers.reduceRight<Colour>((below, layer) => over(layer, below), [255, 255, 255, 1])
    }

    const found = new Set<string>()
    const frame = document.querySelector('.phone')!
    const reachable = document.createElement('style')
    reachable.textContent = '* { pointer-events: auto !important }'
    document.head.append(reachable)
    const texts = document.createTreeWalker(frame, NodeFilter.SHOW_TEXT)
    while (texts.nextNode()) {
      const element = texts.currentNode.parentElement!
      const text = texts.currentNode.textContent!.trim()
      if (!/[\p{L}\p{N}]/u.test(text) || element.closest('style, :disabled, [aria-disabled=true], [inert]')) continue
      const range = document.createRange()
      range.selectNodeContents(texts.currentNode)
      const [box] = range.getClientRects()
      const { visibility, color, fill } = getComputedStyle(element)
      const ground = box && visibility === 'visible' && groundOf(element, box.x + box.width / 2, box.y + box.height / 2)
      if (!ground) continue
      const [red, green, blue, alpha] = read(element.closest('svg') ? fill : color)
      const ink = over([red, green, blue, alpha * opacityOf(element)], ground)
      const [less, more] = [light(ink), light(ground)].sort((a, b) => a - b) as [number, number]
      const wanted = element.closest('.placeholder, .row-value.empty, .pre, .next, .coming') ? 3 : 4.5
      if (more / less < wanted - 0.05) found.add(`${text.slice(0, 20)}: ${(more / less).toFixed(1)}`)
    }
    reachable.remove()
    for (const outer of frame.querySelectorAll('button, a, [role=button]'))
      if (outer.querySelector('button, a, input, [role=button]'))
        found.add(`${outer.textContent!.trim().slice(0, 20)}: buttons in a button`)
    for (const button of frame.querySelectorAll('button, [role=button]')) {
      const names = [button, ...button.querySelectorAll('*')].map((part) => part.getAttribute('aria-label') ?? part.getAttribute('alt'))
      if (!button.textContent!.trim() && !names.some(Boolean)) found.add(`a button without a name: ${button.outerHTML.slice(0, 80)}`)
    }
    return [...found]
  })
