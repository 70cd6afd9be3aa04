import DOMPurify from 'dompurify'
import { BASE_URL } from '@/utils/requset'

const TAGS =
  'a b blockquote br code del div em font h1 h2 h3 h4 h5 h6 hr i img li ol p pre s small span strong sub sup table tbody td th thead tr u ul'.split(
    ' ',
  )
const ATTRIBUTES = 'align alt class color colspan data-checked data-list height href rowspan size src style target title width'.split(' ')
const STYLES =
  /^(background-color|color|font-(family|size|style|weight)|height|letter-spacing|line-height|margin.*|max-width|padding.*|text-(align|decoration.*|indent)|white-space|width)$/

const isWebAddress = (address: string) => /^https?:\/\//i.test(address)
const isOwnPicture = (address: string) => /^(\/+|[\w./-]*)profile\//.test(address) || address.startsWith(BASE_URL)

DOMPurify.addHook('afterSanitizeAttributes', (node) => {
  const style = (node as HTMLElement).style
  for (const name of [...(style ?? [])])
    if (!STYLES.test(name) || /url\(|expression/i.test(style.getPropertyValue(name))) style.removeProperty(name)
  if (node.tagName === 'A') {
    if (!isWebAddress(node.getAttribute('href') ?? '')) node.removeAttribute('href')
    node.setAttribute('target', '_blank')
    node.setAttribute('rel', 'noopener noreferrer')
  }
  if (node.tagName === 'IMG') {
    const src = node.getAttribute('src') ?? ''
    if (isOwnPicture(src) && !src.startsWith(BASE_URL)) node.setAttribute('src', BASE_URL + src.replace(/^\/+/, ''))
    else if (!isWebAddress(src) && !src.startsWith(BASE_URL) && !/^data:image\/(png|jpe?g|gif|webp|bmp);/i.test(src)) node.remove()
    node.setAttribute('loading', 'lazy')
  }
})

/** HTML without anything that could run: a list of allowed tags, styles and addresses. */
export const cleanHtml = (html: string) =>
  DOMPurify.sanitize(html, { ALLOWED_TAGS: TAGS, ALLOWED_ATTR: ATTRIBUTES, ALLOW_DATA_ATTR: false })

/** The server's HTML as the rich-text view shows it. */
export const format = cleanHtml
