import { readFileSync, readdirSync } from 'node:fs'

const read = (file) => readFileSync(file, 'utf8')
const foldersIn = (folder) => readdirSync(folder, { withFileTypes: true }).flatMap((entry) => (entry.isDirectory() ? entry.name : []))

/** The files in model/books that declare kinds, with the names of those kinds. */
const declarations = () =>
  readdirSync('model/books', { recursive: true })
    .map((file) => file.replaceAll('\\', '/'))
    .filter((file) => file.endsWith('.ts') && !file.endsWith('.test.ts'))
    .map((file) => ({ file, kinds: [...read(`model/books/${file}`).matchAll(/ = recordKind\(\s*'(\w+)'/g)].map(([, kind]) => kind) }))
    .filter(({ kinds }) => kinds.length)

/** The path in the list of all books: `website`, `sleep/sleep`, `read`. */
const importOf = (file) => `'./${file.replace(/(\/index)?\.ts$/, '')}'`

/**
 * The lines that are missing from the lists of all books. The type check notices them too, but reports a hundred errors in other
 * places.
 */
export function missingLines() {
  const declared = declarations()
  const operations = read('model/operations.ts')
  // Some kinds have no operations of their own, so one kind of each file is enough.
  const unasked = declared.filter(({ kinds }) => !kinds.some((kind) => operations.includes(`'${kind}'`)))
  const books = foldersIn('server/books')
  const withManual = books.filter((book) => /\bmanual\b/.test(read(`server/books/${book}/index.ts`)))
  const needed = {
    'model/books/index.ts': declared.map(({ file }) => importOf(file)),
    'model/operations.ts': unasked.map(({ kinds }) => `'${kinds[0]}'`),
    'server/books/index.ts': books.map((book) => `'./${book}'`),
    'model/tiles.ts': withManual.map((book) => `'${book}/`),
    'app/pages.ts': foldersIn('app/pages').map((folder) => `'pages/${folder}'`),
  }
  return Object.entries(needed).flatMap(([list, texts]) => {
    const lines = read(list)
    return texts.filter((text) => !lines.includes(text)).map((text) => `${list} lacks a line with ${text}`)
  })
}

/** These lists must be sorted, so that two people who add something at the same time rarely change the same lines. */
const SORTED = ['model/books/index.ts', 'server/books/index.ts', 'app/components/drawings.ts', 'app/components/glyphs.ts']

/** The first line of each list that is in the wrong place or appears twice. */
export const misplacedLines = () =>
  SORTED.flatMap((list) => {
    const names = [...read(list).matchAll(/^(?:export .*|  )('.+')/gm)].map(([, name]) => name)
    const misplaced = names.find((name, i) => i && name <= names[i - 1])
    return misplaced ? `${list} isn't sorted: ${misplaced} is in the wrong place, or appears twice` : []
  })
