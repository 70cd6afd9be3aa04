const MARGIN = 16
const TITLE_HEIGHT = 52
/** Phones don't allow larger canvases. */
const MAX_PIXELS = 16_000_000
const MAX_SIDE = 16_000
/** How much larger a picture of this size can become before phones can't draw it. */
export const drawableScale = (width: number, height: number) =>
  Math.min(MAX_SIDE / Math.max(width, height), Math.sqrt(MAX_PIXELS / (width * height)))

/**
 * Safari draws the pictures within a picture a little late. The library therefore draws everything again for each of them, a
 * tenth of a second apart.
 */
const MAX_REDRAWS = 5

/**
 * An element has many hundred properties, and reading them all takes most of the time. So only those that can be seen are read.
 */
const DRAWN =
  `align appearance aspect-ratio background border bottom box clip-path color column content display dominant-baseline fill filter
  flex font-family font-size font-style font-variant-numeric font-weight grid height isolation justify left letter-spacing line-height list-style
  margin mask-image max min object opacity order outline overflow padding position right rotate row-gap scale scrollbar-width stop stroke text-align text-anchor
  text-decoration text-indent text-overflow text-shadow text-wrap top transform translate vertical-align visibility white-space width word
  writing-mode z-index -webkit-box-orient -webkit-line-clamp`.split(/\s+/)
/** The logical names of the sides and sizes are left out, since they repeat the others. */
const isDrawn = (name: string) => DRAWN.some((start) => name.startsWith(start)) && !/^border-(start|end)|-block|-inline/.test(name)

/** Components that are only drawn when they scroll into view. Each function resolves once its component is drawn. */
export const drawnLate = new Set<() => Promise<unknown>>()

/** The page that the user sees, even if there are several side by side, and the title above it. */
function shownPage() {
  const screen = [...document.querySelectorAll<HTMLElement>('.screen:not(.covered)')].at(-1)!
  const { left, width } = screen.getBoundingClientRect()
  const page = [...screen.querySelectorAll<HTMLElement>('.page-content')].find(
    (page) => Math.abs(page.getBoundingClientRect().left - left) < width / 2,
  )
  return { element: page ?? screen, title: page && screen.querySelector('.bar h1')?.textContent?.trim(), margin: 0 }
}

/** A part of a page gets a margin, but a whole screen already has its own. */
const edgeOf = (region: HTMLElement) => (region.parentElement!.matches('.screen') ? 0 : MARGIN)

/**
 * Makes a PNG of an element on the background colour of the page. Without an element it shows the title of the open screen and
 * its whole page, however long that is. Elements with `data-unpictured` are left out.
 */
export async function capture(region?: HTMLElement | null): Promise<Blob> {
  const { element, title, margin } = region ? { element: region, title: '', margin: edgeOf(region) } : shownPage()
  // Pictures that are out of view would never load.
  for (const picture of element.querySelectorAll('img')) picture.loading = 'eager'
  await Promise.all([...drawnLate].map((draw) => draw()))
  const { createContext, domToCanvas } = await import('modern-screenshot')

  const theme = getComputedStyle(element)
  const context = await createContext(element, {
    font: false,
    features: { restoreScrollPosition: true },
    includeStyleProperties: [...theme].filter(isDrawn),
    timeout: 8000,
    style: { margin: '0' },
    filter: (node) => !(node instanceof Element && node.hasAttribute('data-unpictured')),
  })
  // The context has waited for the photos, and only now the element has its height.
  const top = title ? TITLE_HEIGHT : margin
  const width = element.offsetWidth + 2 * margin
  const height = element.offsetHeight + top + margin
  const scale = Math.min(3, drawableScale(width, height))
  context.scale = scale
  let redraws = 0
  Object.defineProperty(context, 'drawImageCount', {
    get: () => redraws,
    set(count: number) {
      redraws = Math.min(count, MAX_REDRAWS)
    },
  })
  const content = await domToCanvas(context)

  const canvas = Object.assign(document.createElement('canvas'), { width: width * scale, height: height * scale })
  const drawing = canvas.getContext('2d')!
  drawing.fillStyle = theme.getPropertyValue('--page')
  drawing.fillRect(0, 0, canvas.width, canvas.height)
  drawing.drawImage(content, Math.round(margin * scale), Math.round(top * scale))
  if (title) {
    drawing.scale(scale, scale)
    drawing.fillStyle = theme.getPropertyValue('--on-page')
    drawing.font = `600 18px ${theme.fontFamily}`
    drawing.textAlign = 'center'
    drawing.fillText(title, width / 2, 36, width - 2 * MARGIN)
  }
  const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done))
  if (!picture) throw new Error('The canvas gave no picture')
  return picture
}
