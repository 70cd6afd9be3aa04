import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'
import { imageSize } from 'image-size'
import { type HTMLElement, type Node, NodeType, parse } from 'node-html-parser'
import { FileReply } from './call'

/*
 * Rich text as a Word document. The parts of the document are written down as plain data here, and made by
 * the writer in a thread of its own: years of entries take seconds, and nobody waits for them.
 */

/** `new docx[make](options)`. */
export interface Part {
  make: 'Paragraph' | 'TextRun' | 'ImageRun'
  options: Record<string, unknown>
}
const part = (make: Part['make'], options: Part['options']): Part => ({ make, options })

const WRITER = `
const { parentPort, workerData } = require('node:worker_threads')
const docx = require(workerData.library)
const revive = (value) => {
  if (Array.isArray(value)) return value.map(revive)
  if (!value || typeof value !== 'object' || ArrayBuffer.isView(value)) return value
  if (value.make) return new docx[value.make](revive(value.options))
  return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, revive(inner)]))
}
docx.Packer.toBuffer(new docx.Document(revive(workerData.document))).then((bytes) => parentPort.postMessage(bytes))
`
const library = createRequire(import.meta.url).resolve('docx')

const FONT = { ascii: 'Calibri', hAnsi: 'Calibri', eastAsia: 'Microsoft YaHei' }
const ORDERED = 'ordered'

export function writeDocument(title: string, children: readonly Part[]): Promise<FileReply> {
  const level = (level: number) => ({
    level,
    format: 'decimal',
    text: `%${level + 1}.`,
    style: { paragraph: { indent: { left: 420 * (level + 1), hanging: 420 } } },
  })
  const document = {
    title,
    creator: 'Tessaly',
    styles: { default: { document: { run: { font: FONT, size: 22 }, paragraph: { spacing: { after: 80, line: 320 } } } } },
    numbering: { config: [{ reference: ORDERED, levels: [0, 1, 2, 3, 4, 5, 6, 7, 8].map(level) }] },
    sections: [{ children }],
  }
  return new Promise((done, fail) => {
    new Worker(WRITER, { eval: true, workerData: { library, document } })
      .once('message', (bytes: Uint8Array) =>
        done(new FileReply('application/vnd.openxmlformats-officedocument.wordprocessingml.document', Buffer.from(bytes), `${title}.docx`)),
      )
      .once('error', fail)
  })
}

/** Characters that XML has no place for; one of them makes the whole document unreadable. */
// oxlint-disable-next-line no-control-regex
const soundText = (text: string) => text.replace(/[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g, '')
export const textRun = (text: string, look: object = {}) => part('TextRun', { text: soundText(text), ...look })
export const paragraph = (children: readonly Part[], look: object = {}) => part('Paragraph', { children, ...look })

const stylesOf = (element: HTMLElement) =>
  new Map(
    (element.getAttribute('style') ?? '').split(';').flatMap((declaration) => {
      const [name, value] = declaration.split(':')
      return value ? [[name!.trim().toLowerCase(), value.trim().toLowerCase()] as const] : []
    }),
  )
const hex = (colour: string | undefined) => /^#([\da-f]{6})$/.exec(colour ?? '')?.[1]

/** Looks that a tag gives to all letters in it. */
const TAG_LOOKS: Record<string, object> = {
  B: { bold: true },
  STRONG: { bold: true },
  I: { italics: true },
  EM: { italics: true },
  U: { underline: {} },
  S: { strike: true },
  DEL: { strike: true },
  H1: { bold: true, size: 32 },
  H2: { bold: true, size: 28 },
  H3: { bold: true, size: 26 },
}
function letterLook(element: HTMLElement): object {
  const styles = stylesOf(element)
  const pixels = /^([\d.]+)px$/.exec(styles.get('font-size') ?? '')?.[1]
  const colour = hex(styles.get('color'))
  const ground = styles.get('background-color') === 'yellow' ? 'fff0a3' : hex(styles.get('background-color'))
  return {
    ...TAG_LOOKS[element.tagName],
    // Half points: a pixel is three quarters of a point.
    ...(pixels && { size: Math.min(144, Math.max(8, Math.round(+pixels * 1.5))) }),
    ...(colour && { color: colour }),
    ...(ground && { shading: { type: 'clear', fill: ground } }),
  }
}

const ALIGNS: Record<string, string> = { center: 'center', right: 'right', justify: 'both' }
function paragraphLook(element: HTMLElement): object {
  const styles = stylesOf(element)
  const align = ALIGNS[styles.get('text-align') ?? '']
  const indent = parseFloat(/^[\d.]+em$/.exec(styles.get('margin-left') ?? '')?.[0] ?? '0')
  return { ...(align && { alignment: align }), ...(indent && { indent: { left: Math.round(indent * 220) } }) }
}

const BLOCKS = new Set('P DIV LI H1 H2 H3 H4 H5 H6 BLOCKQUOTE PRE TR'.split(' '))
const MOST_WIDE = 480
const MOST_HIGH = 640

function imageRun(bytes: Buffer): Part | undefined {
  const { type = '', width, height, orientation = 1 } = imageSize(bytes)
  if (!['jpg', 'png', 'gif', 'bmp'].includes(type)) return undefined
  const [wide, high] = orientation > 4 ? [height, width] : [width, height]
  const scale = Math.min(1, MOST_WIDE / wide, MOST_HIGH / high)
  return part('ImageRun', { type, data: bytes, transformation: { width: Math.round(wide * scale), height: Math.round(high * scale) } })
}

/** The paragraphs of a rich text. `pictureOf` answers the bytes of a picture that may be shown. */
export function richParagraphs(html: string, pictureOf: (address: string) => Buffer | undefined): Part[] {
  const made: Part[] = []
  let runs: Part[] = []
  let look: object = {}
  /** Ends the paragraph that is being written; one without letters only when it stands for an empty line. */
  const end = (isLine = false) => {
    if (runs.length || isLine) made.push(paragraph(runs, look))
    runs = []
  }

  function walk(node: Node, letters: object, lists: readonly string[]) {
    if (node.nodeType === NodeType.TEXT_NODE) {
      const text = node.text.replace(/[\r\n]+/g, ' ')
      if (text.trim() || runs.length) runs.push(textRun(text, letters))
      return
    }
    if (node.nodeType !== NodeType.ELEMENT_NODE) return
    const element = node as HTMLElement
    const { tagName } = element
    if (tagName === 'BR') {
      // The last line break of a paragraph only gives it its height.
      if (element.nextSibling) runs.push(part('TextRun', { break: 1 }))
    } else if (tagName === 'HR') {
      end()
      made.push(paragraph([], { border: { bottom: { style: 'single', size: 6, color: 'bbbbbb', space: 1 } } }))
    } else if (tagName === 'IMG') {
      end()
      const bytes = pictureOf(element.getAttribute('src') ?? '')
      made.push(paragraph([(bytes && imageRun(bytes)) ?? textRun('[图片]', { color: '999999' })]))
    } else {
      const isList = tagName === 'UL' || tagName === 'OL'
      const kind = element.getAttribute('data-list') === 'check' ? 'check' : tagName
      const within = isList ? [...lists, kind] : lists
      const isBlock = BLOCKS.has(tagName)
      const before = { look, count: made.length }
      if (isBlock) {
        end()
        if (tagName === 'LI') {
          const level = Math.min(8, Math.max(0, lists.length - 1))
          const list = lists.at(-1)
          if (list === 'OL') look = { numbering: { reference: ORDERED, level } }
          else if (list === 'check') {
            look = { indent: { left: 420 * (level + 1), hanging: 420 } }
            runs.push(textRun(element.getAttribute('data-checked') === 'true' ? '☑ ' : '☐ '))
          } else look = { bullet: { level } }
        } else if (!lists.length) look = paragraphLook(element)
      }
      if (/^T[DH]$/.test(tagName) && runs.length) runs.push(textRun('　'))
      for (const child of element.childNodes) walk(child, { ...letters, ...letterLook(element) }, within)
      if (isBlock) {
        end(tagName === 'P' && made.length === before.count)
        look = before.look
      }
    }
  }
  walk(parse(html), {}, [])
  end()
  return made
}
