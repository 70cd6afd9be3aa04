import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'
import { FileReply } from './call'

/** A text stays a text, also one that looks like a formula or a number. */
type Cell = string | number | Date | null
export interface Column {
  title: string
  /** In characters. */
  width: number
  /** How the spreadsheet program writes the column's numbers. */
  format?: string
}

// A hundred thousand rows take seconds: a thread of their own, so that nobody waits for them.
const WRITER = `
const { parentPort, workerData } = require('node:worker_threads')
const { writer, rows, sheet } = workerData
require(writer).default(rows, sheet).toBuffer().then((bytes) => parentPort.postMessage(bytes))
`
const writer = createRequire(import.meta.url).resolve('write-excel-file/node')

/** A workbook of one sheet, its titles fixed above the rows. */
export function writeWorkbook(name: string, columns: readonly Column[], rows: readonly Cell[][]): Promise<FileReply> {
  const cells = rows.map((row) =>
    row.map((value, i) => {
      // A spreadsheet reads "_x0041_" inside a text as a letter's code.
      if (typeof value === 'string') return value.replace(/_x[\da-f]{4}_/gi, '_x005F$&')
      const { format } = columns[i]!
      return format && value !== null ? { value, format } : value
    }),
  )
  const titles = columns.map(({ title }) => ({ value: title, fontWeight: 'bold' }))
  const sheet = { sheet: name, columns: columns.map(({ width }) => ({ width })), stickyRowsCount: 1 }
  return new Promise((done, fail) => {
    new Worker(WRITER, { eval: true, workerData: { writer, rows: [titles, ...cells], sheet } })
      .once('message', (bytes: Uint8Array) =>
        done(new FileReply('application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', Buffer.from(bytes), `${name}.xlsx`)),
      )
      .once('error', fail)
  })
}
