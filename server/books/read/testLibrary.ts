import { type IncomingMessage, createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Settings } from '../../settings'

const COVER = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mOcumTBfwAFnQLawM2XzgAAAABJRU5ErkJggg==', 'base64')
export const KNOWN_ISBN = '9787020024759'

/** What a search in the catalogue returns by default. */
const USUAL =
  'key,title,subtitle,author_key,author_name,cover_edition_key,cover_i,edition_count,first_publish_year,has_fulltext,ia,language'

const editions = Array.from({ length: 23 }, (_, i) => ({
  key: `/works/W${i}`,
  title: `边城 ${i + 1}`,
  author_key: ['A1'],
  author_name: ['沈从文'],
  first_publish_year: 1934,
  publisher: ['生活书店', '开明书店'],
  isbn: ['9787020125654'],
  language: ['chi'],
  number_of_pages_median: 180,
  subject: ['小说'],
  cover_i: 7,
  ratings_average: 4.25,
  ratings_count: 8,
}))

const volumes = [
  {
    title: '呐喊',
    publishedDate: '1923-08',
    industryIdentifiers: [10, 13].map((digits) => ({ type: `ISBN_${digits}`, identifier: String(digits) })),
  },
  { title: '彷徨' },
]

type Answer = object | Buffer | string | { status: number; to?: string }

/**
 * Plays the book services. The catalogue refuses requests without a contact, refuses short searches, only returns the requested
 * fields, and has large covers on another host. The second service needs a key. The keyword decides how they answer: "slow"
 * never, "broken" with a web page, "down" with 503.
 */
export async function openTestLibrary(settings: Settings) {
  const asked: string[] = []

  function search(q: string, offset: number, fields: string): Answer {
    if ([...q].length < 3) return { status: 422 }
    if (q === 'odd') return { numFound: 'x', docs: [null, { title: {}, author_name: [], number_of_pages_median: 0, cover_i: '../' }] }
    if (!/^"?边城"?$/.test(q)) return { numFound: 0, docs: [] }
    const asAsked = (doc: object) => Object.fromEntries(Object.entries(doc).filter(([name]) => fields.split(',').includes(name)))
    return { numFound: editions.length, docs: editions.slice(offset, offset + 20).map(asAsked) }
  }

  function answer({ url: path, headers }: IncomingMessage): Answer | undefined {
    const { pathname, searchParams } = new URL(path!, url)
    const q = searchParams.get('q') ?? searchParams.get('bibkeys') ?? ''
    if (q.includes('slow')) return undefined
    if (q.includes('broken')) return '<html>'
    if (q.includes('down')) return { status: 503 }
    if (pathname === '/books/v1/volumes') {
      if (!searchParams.get('key')) return { status: 429 }
      return q === 'intitle:呐喊' ? { totalItems: 2, items: volumes.map((volumeInfo) => ({ id: 'v', volumeInfo })) } : { totalItems: 0 }
    }
    if (pathname === '/store/7-L.jpg') return COVER
    if (!headers['user-agent']?.includes('@')) return { status: 403 }
    if (pathname === '/search.json') return search(q, Number(searchParams.get('offset')), searchParams.get('fields') ?? USUAL)
    if (pathname === '/works/W0.json') return { description: { value: '湘西小城的故事。' }, subjects: ['小说', { name: '湘西' }] }
    if (q === `ISBN:${KNOWN_ISBN}`)
      return { [q]: { title: '围城', authors: [{ name: '钱锺书' }], publish_date: '1991', number_of_pages: 359 } }
    if (pathname === '/covers/b/id/7-M.jpg') return COVER
    if (pathname === '/covers/b/id/7-L.jpg') return { status: 302, to: `${url.replace('127.0.0.1', 'localhost')}/store/7-L.jpg` }
    if (pathname === '/covers/b/id/9-M.jpg') return { status: 302, to: 'http://other.example/secret' }
    return {}
  }

  const server = createServer((request, reply) => {
    asked.push(decodeURIComponent(request.url!))
    const said = answer(request)
    if (said === undefined) return
    if (typeof said === 'string' || Buffer.isBuffer(said)) return reply.end(said)
    if ('status' in said) return reply.writeHead(said.status as number, 'to' in said ? { location: String(said.to) } : {}).end()
    reply.end(JSON.stringify(said))
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  Object.assign(settings, {
    mailFrom: 'Tessaly <family@example.com>',
    bookCatalogueUrl: url,
    bookCoversUrl: `${url}/covers`,
    bookCoverStore: 'localhost',
    bookVolumesUrl: `${url}/books/v1`,
    bookVolumesKey: 'the-key',
    bookVolumeCoversUrl: `${url}/thumbnails`,
  })
  return { url, asked, close: () => server.close().closeAllConnections() }
}
