import { open } from 'node:fs/promises'
import { createContext, runInContext } from 'node:vm'
import { Worker } from 'node:worker_threads'
import { type HTMLElement, type Node, NodeType, parse } from 'node-html-parser'
import { PLAYER_TEXTS } from '../../../model/books/diary'
import { hexColour } from '../../../model/colour'
import { clamp } from '../../../model/decimal'
import { Refusal } from '../../../model/refusal'
import { FileReply, type Reading } from '../../call'
import { pictureSizeOf } from '../../pictureSize'
import { queues } from '../../queues'
import { withTemporaryFile } from '../../uploads'

/*
 * Turns rich text into a Word document. This file only describes the parts of the document as plain data. A separate thread
 * creates them, because years of entries take seconds, and other requests shouldn't have to wait.
 */

/** What `documentWriter.mjs` makes of the options. The data of a picture is the path of its file. */
export interface Part {
  make: 'Paragraph' | 'TextRun' | 'ImageRun' | 'Table' | 'TableRow' | 'TableCell'
  options: Record<string, unknown>
}
const part = (make: Part['make'], options: Part['options']): Part => ({ make, options })

const FONT = { ascii: 'Calibri', hAnsi: 'Calibri', eastAsia: 'Microsoft YaHei' }
/** The height of a line and the indent of each list level, in twentieths of a point. */
const LINE = 240
const STEP = 420
/** Without this rule, some programs treat the spacing as a fixed height, and cut every picture to one line. */
const spacing = (lines: number) => ({ line: Math.round(LINE * lines), lineRule: 'auto' })

/** `reference` says at which number and level a list starts. Each `instance` is counted separately. */
interface Numbering {
  reference: string
  level: 0
  instance: number
}
let numberedLists = 0
/** Includes the lists in the cells of tables. */
const listKinds = (parts: readonly Part[]): string[] =>
  parts.flatMap(({ options }) => {
    const { numbering, children, rows } = options as { numbering?: Numbering; children?: Part[]; rows?: Part[] }
    return numbering ? numbering.reference : listKinds(rows ?? children ?? [])
  })

/** Only one document is written at a time. Each needs a processor core, and memory for its texts. */
const writing = queues(1)

/** Twenty years of entries need half of this. A text that consists of formatting could need any amount. */
const MOST_MEMORY_MB = 400
export const TOO_MUCH_TEXT = '文字太多，请分几次导出'

/**
 * Writes the document into the file. Each of the `pieces` is sent to the thread as soon as it is ready, because sending all of
 * them together would take long.
 */
async function write(file: string, title: string, pieces: AsyncIterable<readonly Part[]>, signal: AbortSignal) {
  const resourceLimits = { maxOldGenerationSizeMb: MOST_MEMORY_MB }
  const writer = new Worker(new URL('./documentWriter.mjs', import.meta.url), { workerData: { file }, resourceLimits })
  const written = new Promise<void>((done, fail) => {
    const isTooMuch = (error: unknown) => (error as { code?: string }).code === 'ERR_WORKER_OUT_OF_MEMORY'
    writer.once('error', (error) => fail(isTooMuch(error) ? new Refusal(TOO_MUCH_TEXT) : error))
    writer.once('exit', () => done())
    signal.addEventListener('abort', fail)
  })
  // The error is handled below, unless a piece was refused before.
  written.catch(() => {})
  const lists = new Set<string>()
  try {
    for await (const parts of pieces) {
      signal.throwIfAborted()
      for (const list of listKinds(parts)) lists.add(list)
      writer.postMessage({ parts })
    }
    const document = {
      title,
      creator: 'Tessaly',
      styles: { default: { document: { run: { font: FONT, size: 22 }, paragraph: { spacing: { after: 80, ...spacing(1.3) } } } } },
      numbering: {
        config: [...lists].map((reference) => ({
          reference,
          levels: [{ level: 0, format: 'decimal', text: '%1.', start: parseInt(reference) }],
        })),
      },
    }
    writer.postMessage({ document })
    await written
  } finally {
    void writer.terminate()
  }
}

/** Stops when the user goes away. */
export async function writeDocument(call: Reading, title: string, pieces: AsyncIterable<readonly Part[]>): Promise<FileReply> {
  await call.alone()
  return writing('all', () =>
    withTemporaryFile(call.house.settings, async (file) => {
      call.signal.throwIfAborted()
      await write(file, title, pieces, call.signal)
      // The name of the file is removed now, and its content after it has been sent.
      const content = (await open(file)).createReadStream()
      return new FileReply('application/vnd.openxmlformats-officedocument.wordprocessingml.document', content, `${title}.docx`)
    }),
  )
}

/** Removes characters that XML doesn't allow. A single one would make the whole document unreadable. */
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
const hex = (colour = '') => /^#([\da-f]{6})$/.exec(hexColour(colour))?.[1]

/** The formatting that each tag gives to its text. */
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
  TH: { bold: true },
  PRE: { font: { ...FONT, ascii: 'Consolas', hAnsi: 'Consolas' }, size: 20 },
}
function letterLook(element: HTMLElement): object {
  const styles = stylesOf(element)
  const pixels = /^([\d.]+)px$/.exec(styles.get('font-size') ?? '')?.[1]
  const colour = hex(styles.get('color'))
  const ground = styles.get('background-color') === 'yellow' ? 'fff0a3' : hex(styles.get('background-color'))
  return {
    ...TAG_LOOKS[element.tagName],
    // In half points. A pixel is three quarters of a point.
    ...(pixels && { size: clamp(Math.round(+pixels * 1.5), 8, 144) }),
    ...(colour && { color: colour }),
    ...(ground && { shading: { type: 'clear', fill: ground } }),
  }
}

const ALIGNS: Record<string, string> = { center: 'center', right: 'right', justify: 'both' }
function paragraphLook(element: HTMLElement): object {
  const styles = stylesOf(element)
  const align = ALIGNS[styles.get('text-align') ?? '']
  const indent = parseFloat(/^[\d.]+em$/.exec(styles.get('margin-left') ?? '')?.[0] ?? '0')
  // In a document, a single line is about 1.2 times as high as its letters.
  const lines = Math.min(4, Number(styles.get('line-height')) / 1.2)
  return {
    ...(element.tagName === 'PRE' && { shading: { type: 'clear', fill: 'f2f4f2' } }),
    ...(align && { alignment: align }),
    ...(indent && { indent: { left: Math.round(indent * 220) } }),
    ...(lines > 0 && { spacing: spacing(Math.max(1, lines)) }),
  }
}

const BLOCKS = new Set('P DIV LI H1 H2 H3 H4 H5 H6 BLOCKQUOTE PRE TR TD TH'.split(' '))
/** The app shows the line breaks and blanks in these elements. */
const VERBATIM = /^(P|LI|PRE)$/
const MOST_WIDE = 600
const MOST_HIGH = 640

/** The picture takes this `share` of the page's width, or less if it is small or high. */
function imageRun(file: string, share: number): Part | undefined {
  const { type = '', width, height, orientation = 1 } = pictureSizeOf(file)
  if (!['jpg', 'png', 'gif', 'bmp'].includes(type)) return undefined
  const [wide, high] = orientation > 4 ? [height, width] : [width, height]
  const scale = Math.min(1, (MOST_WIDE * share) / wide, MOST_HIGH / high)
  return part('ImageRun', {
    type,
    data: Buffer.from(file),
    transformation: { width: Math.round(wide * scale), height: Math.round(high * scale) },
  })
}

/** Returns a function that makes the number or the bullet of each item in the list. */
function markerOf(
  list: HTMLElement,
  depth: number,
): (item: HTMLElement) => { numbering?: Numbering; bullet?: { level: 0 }; sign?: string } {
  if (list.getAttribute('data-list') === 'check') return (item) => ({ sign: item.getAttribute('data-checked') === 'true' ? '☑ ' : '☐ ' })
  if (list.tagName === 'UL') return () => ({ bullet: { level: 0 } })
  const start = /^\d{1,4}$/.exec(list.getAttribute('start') ?? '')?.[0] ?? '1'
  const numbering: Numbering = { reference: `${start}at${depth}`, level: 0, instance: ++numberedLists }
  return () => ({ numbering })
}
type Marker = ReturnType<typeof markerOf>

/** The width between the margins of the page, in twentieths of a point. */
const TEXT_WIDTH = 9026
const CELL_EDGE = { style: 'single', size: 4, color: 'bbbbbb' }

const rowsOf = (table: HTMLElement): HTMLElement[] =>
  table.children.flatMap((child) => (child.tagName === 'TR' ? child : /^T(HEAD|BODY|FOOT)$/.test(child.tagName) ? rowsOf(child) : []))

/** Undefined if the table has no cells. `contentOf` returns the content of a cell. */
function tableOf(element: HTMLElement, contentOf: (cell: HTMLElement) => Part[]): Part | undefined {
  const rows = rowsOf(element)
    .map((row) => row.children.filter(({ tagName }) => /^T[DH]$/.test(tagName)))
    .filter((cells) => cells.length)
  if (!rows.length) return undefined
  const span = (cell: HTMLElement, name: string) => clamp(Number(cell.getAttribute(name)) || 1, 1, 20)
  const count = Math.max(...rows.map((cells) => cells.reduce((sum, cell) => sum + span(cell, 'colspan'), 0)))
  return part('Table', {
    width: { size: 100, type: 'pct' },
    columnWidths: Array.from({ length: count }, () => Math.floor(TEXT_WIDTH / count)),
    margins: { top: 40, bottom: 40, left: 100, right: 100 },
    borders: Object.fromEntries(['top', 'bottom', 'left', 'right', 'insideHorizontal', 'insideVertical'].map((edge) => [edge, CELL_EDGE])),
    rows: rows.map((cells) =>
      part('TableRow', {
        children: cells.map((cell) =>
          part('TableCell', { children: contentOf(cell), columnSpan: span(cell, 'colspan'), rowSpan: span(cell, 'rowspan') }),
        ),
      }),
    ),
  })
}

const timed = createContext()
/** Some texts that no editor writes would keep the parser busy for minutes, and all other requests would have to wait. */
function inTime(work: () => void) {
  try {
    runInContext('work()', Object.assign(timed, { work }), { timeout: 400 })
  } catch (error) {
    const isTooMuch = error instanceof RangeError || (error as { code?: string }).code === 'ERR_SCRIPT_EXECUTION_TIMEOUT'
    throw isTooMuch ? new Refusal('有一篇日记过于复杂，无法导出') : error
  }
}

/** Returns the file of a picture, if the user may see it. */
type PictureOf = (address: string) => string | undefined

/** The parts of a text, or of a table cell, which is treated as a text of its own. */
function blocksOf(nodes: readonly Node[], pictureOf: PictureOf, letters: object = {}, look: object = {}): Part[] {
  const made: Part[] = []
  let runs: Part[] = []
  /** The lists around the current position, with the innermost last. */
  const lists: Marker[] = []
  /** The number or bullet of an item that has just begun. Its first paragraph takes it. */
  let marker: ReturnType<Marker> | undefined
  let isVerbatim = false

  /** Ends the current paragraph. If it is empty, it is only kept as an empty line. */
  function end(isLine = false) {
    if (!runs.length && !isLine) return
    const { sign, ...listed } = marker ?? {}
    const indent = lists.length && { indent: { left: STEP * lists.length, hanging: marker ? STEP : 0 } }
    made.push(paragraph(sign ? [textRun(sign), ...runs] : runs, { ...look, ...listed, ...indent }))
    runs = []
    marker = undefined
  }

  /** Ends the paragraph before a part that can't contain text. If an item has just begun, its number is above that part. */
  const endForPart = () => end(!!marker)

  function write(node: Node, letters: object) {
    if (!node.text.trim() && !runs.length) return
    const lines = isVerbatim ? node.text.split(/\r\n|\r|\n/) : [node.text.replace(/[\r\n]+/g, ' ')]
    // Line breaks at the start and the end of a block aren't shown.
    if (!runs.length && !lines[0]) lines.shift()
    if (node === node.parentNode?.lastChild && !lines.at(-1)) lines.pop()
    lines.forEach((line, i) => runs.push(textRun(line, i ? { ...letters, break: 1 } : letters)))
  }

  function walk(node: Node, letters: object) {
    if (node.nodeType === NodeType.TEXT_NODE) return write(node, letters)
    if (node.nodeType !== NodeType.ELEMENT_NODE) return
    const element = node as HTMLElement
    const { tagName } = element
    const inner = { ...letters, ...letterLook(element) }
    const playerText = PLAYER_TEXTS.get(tagName?.toLowerCase())
    const table =
      tagName === 'TABLE' &&
      tableOf(element, (cell) => blocksOf(cell.childNodes, pictureOf, { ...inner, ...letterLook(cell) }, paragraphLook(cell)))
    if (tagName === 'BR') {
      // The last line break in a paragraph only gives it its height.
      if (element !== element.parentNode?.lastChild) runs.push(part('TextRun', { break: 1 }))
    } else if (tagName === 'HR') {
      endForPart()
      made.push(paragraph([], { border: { bottom: { style: 'single', size: 6, color: 'bbbbbb', space: 1 } } }))
    } else if (playerText) {
      endForPart()
      made.push(paragraph([textRun(playerText, { color: '999999' })], { alignment: 'center' }))
    } else if (tagName === 'IMG') {
      endForPart()
      const file = pictureOf(element.getAttribute('src') ?? '')
      const percent = Number(/^(\d\d?)%$/.exec(element.getAttribute('width') ?? '')?.[1]) || 100
      const picture = (file === undefined ? undefined : imageRun(file, percent / 100)) ?? textRun('[图片]', { color: '999999' })
      made.push(paragraph([picture], { alignment: 'center', spacing: { before: 120, after: 120, ...spacing(1) } }))
    } else if (table) {
      endForPart()
      // Without a line in between, two tables would become one.
      made.push(table, paragraph([], { spacing: { after: 0, ...spacing(1) } }))
    } else {
      const isList = tagName === 'UL' || tagName === 'OL'
      const isBlock = isList || BLOCKS.has(tagName)
      if (isBlock) end()
      const before = { look, isVerbatim, count: made.length }
      if (isBlock) look = { ...look, ...paragraphLook(element) }
      if (isList) lists.push(markerOf(element, lists.length))
      if (tagName === 'LI') marker = lists.at(-1)?.(element)
      isVerbatim ||= VERBATIM.test(tagName)
      for (const child of element.childNodes) walk(child, inner)
      if (isBlock) end(/^(P|LI)$/.test(tagName) && made.length === before.count)
      if (isList) lists.pop()
      ;({ look, isVerbatim } = before)
    }
  }
  for (const node of nodes) walk(node, letters)
  end()
  return made
}

/** Turns a rich text into parts of the document. */
export function richText(html: string, pictureOf: PictureOf): Part[] {
  let parts: Part[] = []
  // By default, the parser ignores code blocks. With this option it reads them.
  inTime(() => (parts = blocksOf(parse(html, { blockTextElements: {} }).childNodes, pictureOf)))
  return parts
}
