// @ts-check
import { appendFileSync, readFileSync } from 'node:fs'
import { parentPort, workerData } from 'node:worker_threads'
import { Document, ImageRun, Packer, Paragraph, Table, TableCell, TableRow, TextRun } from 'docx'
import { Zip, ZipDeflate, ZipPassThrough, unzipSync } from 'fflate'

/*
 * The thread that writes a Word document into `workerData.file`. `wordDocument.ts` sends it the parts piece by piece, and finally
 * the settings of the whole document. Node.js runs this file without a build, so it is JavaScript.
 */

/** @type {Record<import('./wordDocument').Part['make'], new (options: any) => unknown>} */
const makers = { Paragraph, TextRun, ImageRun, Table, TableRow, TableCell }

/** @type {(Paragraph | Table)[]} */
const children = []

/**
 * Makes the parts, which came as plain data.
 * @param {any} value
 * @returns {any}
 */
function revive(value) {
  if (Array.isArray(value)) return value.map(revive)
  if (!value || typeof value !== 'object' || ArrayBuffer.isView(value)) return value
  if (value.make) return new makers[/** @type {keyof typeof makers} */ (value.make)](revive(value.options))
  return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, revive(inner)]))
}

/** @param {Omit<import('docx').IPropertiesOptions, 'sections'>} document */
async function write(document) {
  const draft = await Packer.toBuffer(new Document({ ...document, sections: [{ children }] }))
  const zip = new Zip((error, bytes) => {
    if (error) throw error
    appendFileSync(workerData.file, bytes)
  })
  for (const [name, bytes] of Object.entries(unzipSync(draft))) {
    const isPicture = name.startsWith('word/media/')
    const entry = isPicture ? new ZipPassThrough(name) : new ZipDeflate(name)
    zip.add(entry)
    // Until now a picture was the path of its file, so that only one at a time is in memory.
    entry.push(isPicture ? readFileSync(Buffer.from(bytes).toString()) : bytes, true)
  }
  zip.end()
}

parentPort?.on('message', async ({ parts, document }) => {
  if (parts) return children.push(...revive(parts))
  await write(document)
  parentPort?.close()
})
