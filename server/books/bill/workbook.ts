import { Zip, ZipDeflate } from 'fflate'
import { FileReply } from '../../call'

/*
 * A workbook with one sheet, whose headings stay in view. It is written while it is sent, so years of rows don't need more memory
 * than a few. If the user has gone, it isn't written any further.
 */

/** A text stays a text, even if it looks like a formula or a number. */
export type Cell = string | number | null
export interface Column {
  title: string
  /** In characters. */
  width: number
  /** The number format of the column. */
  format?: string
  /** Numbers are aligned to the right by default. */
  align?: 'left'
  /** Long texts continue on more lines. */
  wrap?: true
}

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
/** Escapes a text, and removes the characters that XML doesn't allow. */
// oxlint-disable-next-line no-control-regex
const xml = (text: string) => text.replace(/[\0-\x08\x0b-\x1f\ufffe\uffff]/g, '').replace(/[&<>"]/g, (sign) => ESCAPES[sign]!)

const HEAD = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>'
const OFFICE = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships'
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006'
const SHEET = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main'
const TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml'

const contentTypes = `${HEAD}<Types xmlns="${PACKAGE}/content-types">
<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
<Override PartName="/xl/workbook.xml" ContentType="${TYPE}.sheet.main+xml"/>
<Override PartName="/xl/styles.xml" ContentType="${TYPE}.styles+xml"/>
<Override PartName="/xl/worksheets/sheet1.xml" ContentType="${TYPE}.worksheet+xml"/></Types>`

const relations = (targets: Record<string, string>) =>
  `${HEAD}<Relationships xmlns="${PACKAGE}/relationships">${Object.entries(targets)
    .map(([type, target], i) => `<Relationship Id="rId${i + 1}" Type="${OFFICE}/${type}" Target="${target}"/>`)
    .join('')}</Relationships>`

const workbook = (name: string) =>
  `${HEAD}<workbook xmlns="${SHEET}" xmlns:r="${OFFICE}"><sheets><sheet name="${xml(name)}" sheetId="1" r:id="rId1"/></sheets></workbook>`

/** Each column has two styles: one for its heading and one for its cells. */
const titleStyle = (column: number) => 2 * column + 1
const cellStyle = (column: number) => 2 * column + 2

function styles(columns: readonly Column[]): string {
  const font = '<sz val="11"/><name val="Calibri"/><family val="2"/>'
  const formats = columns.map(({ format }, i) => (format ? `<numFmt numFmtId="${200 + i}" formatCode="${xml(format)}"/>` : ''))
  const looks = columns.map(({ format, align, wrap }, i) => {
    // At the right edge, a number would touch the text of the next column.
    const side = align ? `horizontal="${align}"` : format ? 'horizontal="right" indent="1"' : ''
    const alignment = `<alignment vertical="top" ${side}${wrap ? ' wrapText="1"' : ''}/>`
    const look = (font: number, format: number) =>
      `<xf numFmtId="${format}" fontId="${font}" fillId="0" borderId="0" xfId="0" applyNumberFormat="1" applyFont="1" applyAlignment="1">${alignment}</xf>`
    return look(1, 0) + look(0, format ? 200 + i : 0)
  })
  return `${HEAD}<styleSheet xmlns="${SHEET}">
<numFmts count="${formats.filter(Boolean).length}">${formats.join('')}</numFmts>
<fonts count="2"><font>${font}</font><font><b/>${font}</font></fonts>
<fills count="2"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill></fills>
<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>
<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>
<cellXfs count="${2 * columns.length + 1}"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>${looks.join('')}</cellXfs>
<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>`
}

function cellXml(value: Cell, place: string, style: number): string {
  if (value === null) return ''
  const start = `<c r="${place}" s="${style}"`
  if (typeof value === 'number') return `${start}><v>${value}</v></c>`
  // Spreadsheets would turn a text such as "_x0041_" into a letter.
  const text = xml(value).replace(/_x[\da-f]{4}_/gi, '_x005F$&')
  return `${start} t="inlineStr"><is><t xml:space="preserve">${text}</t></is></c>`
}

/** In points. Rows can't be higher than this. */
const [LINE, MOST_HIGH] = [15, 409]
/** Some programs don't calculate the height of a row themselves. A Chinese character is as wide as two others. */
function heightOf(text: string, width: number): number {
  const lines = text.split('\n').map((line) => Math.ceil((line.replace(/[^\0-\xff]/g, '--').length + 1) / width))
  return Math.min(LINE * lines.reduce((sum, count) => sum + count), MOST_HIGH)
}

function rowXml(columns: readonly Column[], row: readonly Cell[], number: number, styleOf: (column: number) => number): string {
  const heights = columns.map(({ wrap, width }, i) => (wrap && row[i] ? heightOf(String(row[i]), width) : LINE))
  const height = Math.max(...heights)
  const cells = row.map((value, i) => cellXml(value, String.fromCharCode(65 + i) + number, styleOf(i)))
  return `<row r="${number}"${height > LINE ? ` ht="${height}" customHeight="1"` : ''}>${cells.join('')}</row>`
}

type Pieces<T> = Iterable<T> | AsyncIterable<T>

async function* sheet(columns: readonly Column[], pieces: Pieces<readonly Cell[][]>): AsyncGenerator<string> {
  const widths = columns.map(({ width }, i) => `<col min="${i + 1}" max="${i + 1}" width="${width}" customWidth="1"/>`)
  const titles = columns.map(({ title }) => title)
  yield `${HEAD}<worksheet xmlns="${SHEET}"><sheetViews><sheetView tabSelected="1" workbookViewId="0">
<pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/></sheetView></sheetViews>
<cols>${widths.join('')}</cols><sheetData>${rowXml(columns, titles, 1, titleStyle)}`
  let number = 1
  for await (const rows of pieces) yield rows.map((row) => rowXml(columns, row, ++number, cellStyle)).join('')
  yield '</sheetData><pageSetup paperSize="9" orientation="landscape"/></worksheet>'
}

async function* zipped(files: Record<string, Pieces<string>>): AsyncGenerator<Uint8Array> {
  const written: Uint8Array[] = []
  const zip = new Zip((error, bytes) => {
    if (error) throw error
    written.push(bytes)
  })
  for (const [name, pieces] of Object.entries(files)) {
    // By default, the library needs 2 MB for each file, even for short ones.
    const file = new ZipDeflate(name, { level: 3, mem: 4 })
    zip.add(file)
    for await (const text of pieces) {
      file.push(Buffer.from(text))
      yield* written.splice(0)
    }
    file.push(new Uint8Array(), true)
  }
  zip.end()
  yield* written
}

export const writeWorkbook = (name: string, columns: readonly Column[], pieces: Pieces<readonly Cell[][]>) =>
  new FileReply(
    `${TYPE}.sheet`,
    zipped({
      '[Content_Types].xml': [contentTypes],
      '_rels/.rels': [relations({ officeDocument: 'xl/workbook.xml' })],
      'xl/workbook.xml': [workbook(name)],
      'xl/_rels/workbook.xml.rels': [relations({ worksheet: 'worksheets/sheet1.xml', styles: 'styles.xml' })],
      'xl/styles.xml': [styles(columns)],
      'xl/worksheets/sheet1.xml': sheet(columns, pieces),
    }),
    `${name}.xlsx`,
  )
