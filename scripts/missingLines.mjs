import { readFileSync, readdirSync } from 'node:fs'

const read = (file) => readFileSync(file, 'utf8')
const foldersIn = (folder) => readdirSync(folder, { withFileTypes: true }).flatMap((entry) => (entry.isDirectory() ? entry.name : []))

/** The files below model/books that declare a kind, as they import one another: `website`, `sleep/sleep`, `read`. */
const declaring = () =>
  readdirSync('model/books', { recursive: true })
    .map((file) => file.replaceAll('\\', '/'))
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts') && read(`model/books/${file}`).includes(" = record('"))
    .map((file) => file.replace(/(\/index)?\.ts$/, ''))

/**
 * The lines that a book still needs in the lists of all books. The types miss them too, but say so in a hundred lines
 * at other places.
 */
export function missingLines() {
  const books = foldersIn('server/books')
  const withManual = books.filter((book) => /\bmanual\b/.test(read(`server/books/${book}/index.ts`)))
  const needed = {
    'model/books/index.ts': declaring().map((file) => `'./${file}'`),
    'server/books/index.ts': books.map((book) => `'./${book}'`),
    'model/tiles.ts': withManual.map((book) => `'${book}/`),
    'app/pages.ts': foldersIn('app/pages').map((folder) => `'pages/${folder}'`),
  }
  return Object.entries(needed).flatMap(([list, texts]) => {
    const lines = read(list)
    return texts.filter((text) => !lines.includes(text)).map((text) => `${list} lacks a line with ${text}`)
  })
}
