import { createRequire } from 'node:module'
import type * as Threads from 'node:worker_threads'
import { Worker } from 'node:worker_threads'
import { FileReply } from '../../call'

/** A text stays a text, also one that looks like a formula or a number. */
type Cell = string | number | Date | null
export interface Column {
  title: string
  /** In characters. */
  width: number
  /** How the spreadsheet program writes the column's numbers. */
  format?: string
  /** Where its numbers and dates stand; at the right unless told. */
  align?: 'left'
  /** Long texts go on in further lines. */
  wrap?: true
}

interface Work {
  writer: string
  name: string
  columns: readonly Column[]
  rows: readonly Cell[][]
}

/** Runs in a thread of its own, from its own text: it sees nothing of this file. */
function write({ parentPort, workerData }: typeof Threads, load: NodeJS.Require) {
  const { writer, name, columns, rows } = workerData as Work
  /** In points; no row may be higher. */
  const [LINE, MOST_HIGH] = [15, 409]
  const looks = columns.map(({ format, align, wrap }) => ({
    alignVertical: 'top',
    ...(wrap && { wrap }),
    // A number at the right edge would touch the text of the next column.
    ...(align ? { align } : format && { align: 'right', indent: 1 }),
  }))
  const titles = columns.map(({ title }, i) => ({ ...looks[i], value: title, fontWeight: 'bold' }))
  /** Not all programs find a row's height by themselves. A Chinese character is as wide as two others. */
  function heightOf(text: string, width: number) {
    const lines = text.split('\n').map((line) => Math.ceil((line.replace(/[^\0-\xff]/g, '--').length + 1) / width))
    return Math.min(LINE * lines.reduce((sum, count) => sum + count), MOST_HIGH)
  }
  const cells = rows.map((row) =>
    row.map((value, i) => {
      const { format, wrap, width } = columns[i]!
      if (typeof value !== 'string') return value === null ? null : { ...looks[i], value, format }
      const height = wrap && heightOf(value, width)
      // A spreadsheet reads "_x0041_" inside a text as a letter's code.
      return { ...looks[i], value: value.replace(/_x[\da-f]{4}_/gi, '_x005F$&'), ...(height! > LINE && { height }) }
    }),
  )
  const sheet = { sheet: name, columns: columns.map(({ width }) => ({ width })), stickyRowsCount: 1, orientation: 'landscape' }
  void load(writer)
    .default([titles, ...cells], sheet)
    .toBuffer()
    .then((bytes: Buffer) => parentPort!.postMessage(bytes))
}

/** A workbook of one sheet, its titles fixed above the rows. A hundred thousand rows take seconds, in which nobody waits. */
export function writeWorkbook(name: string, columns: readonly Column[], rows: readonly Cell[][]): Promise<FileReply> {
  const writer = createRequire(import.meta.url).resolve('write-excel-file/node')
  const workerData: Work = { writer, name, columns, rows }
  return new Promise((done, fail) => {
    new Worker(`(${write})(require('node:worker_threads'), require)`, { eval: true, workerData })
      .once('message', (bytes: Uint8Array) =>
        done(new FileReply('application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', Buffer.from(bytes), `${name}.xlsx`)),
      )
      .once('error', fail)
  })
}
