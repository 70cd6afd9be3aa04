import { hexColour, lightInk } from '@model/colour'
import DOMPurify from 'dompurify'
import { pictureSource, playerSource } from './sources'

const words = (text: string) => text.trim().split(/\s+/)
const TAGS = words(`
  a audio b blockquote br code del div em font h1 h2 h3 h4 h5 h6 hr i img li ol p pre s small span strong sub sup
  table tbody td th thead tr u ul video
`)
const ATTRIBUTES = words(
  'align alt class color colspan data-box data-checked data-list dir height href rowspan size src start style title type width',
)
const STYLES =
  /^(aspect-ratio|background-color|color|font-(family|size|style|weight)|height|letter-spacing|line-height|margin.*|max-width|padding.*|text-(align|decoration.*|indent)|white-space|width)$/

/** Also gives an element the colour that its text needs on a dark background. Text with a background of its own keeps its colour. */
export function addLightInk({ style }: HTMLElement) {
  if (style.color && !style.backgroundColor) style.setProperty('--ink', lightInk(hexColour(style.color)))
}

DOMPurify.addHook('afterSanitizeAttributes', (node) => {
  const element = node as HTMLElement
  const { style } = element
  for (const name of [...(style ?? [])])
    if (!STYLES.test(name) || /url\(|expression/i.test(style.getPropertyValue(name))) style.removeProperty(name)
  if (style) addLightInk(element)
  // With the app's own classes a text could cover the app's buttons.
  if (element.className && !/^(editor-img|language-[a-z]+)$/.test(element.className)) element.removeAttribute('class')
  if (element.tagName === 'A') {
    if (!/^https?:\/\//i.test(element.getAttribute('href') ?? '')) element.removeAttribute('href')
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
  if (element.tagName === 'IMG') {
    const source = pictureSource(element.getAttribute('src') ?? '')
    if (!source) return element.remove()
    element.setAttribute('src', source)
    element.setAttribute('loading', 'lazy')
  }
  if (element.tagName === 'VIDEO' || element.tagName === 'AUDIO') {
    const source = playerSource(element.getAttribute('src') ?? element.querySelector('source')?.getAttribute('src') ?? '')
    if (!source) return element.remove()
    for (const [name, value] of Object.entries({ src: source, controls: '', playsinline: '', preload: 'metadata' }))
      element.setAttribute(name, value)
  }
})

/** Removes everything from the HTML that could run. Only the listed tags, styles and addresses are allowed. */
export const cleanHtml = (html: string) =>
  DOMPurify.sanitize(html, { ALLOWED_TAGS: TAGS, ALLOWED_ATTR: ATTRIBUTES, ALLOW_DATA_ATTR: false, ALLOW_ARIA_ATTR: false })

/** Prepares the server's HTML for the rich-text view. */
export const format = cleanHtml
