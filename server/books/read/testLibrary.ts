import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Settings } from '../../settings'

const COVER = Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mOcumTBfwAFnQLawM2XzgAAAABJRU5ErkJggg==', 'base64')
export const KNOWN_ISBN = '9787020024759'

/** Stands in for the book services. A keyword says how it answers: "slow" never, "broken" with a page, "down" with 503. */
export async function openTestLibrary(settings: Settings) {
  const asked: string[] = []
  const server = createServer((request, reply) => {
    asked.push(decodeURIComponent(request.url!))
    const { pathname, searchParams } = new URL(request.url!, url)
    const q = searchParams.get('q') ?? searchParams.get('bibkeys') ?? ''
    const json = (value: object) => reply.end(JSON.stringify(value))
    if (q.includes('slow')) return
    if (q.includes('broken')) return reply.end('<html>')
    if (q.includes('down')) return reply.writeHead(503).end()
    if (q === 'odd') return json({ numFound: 'x', docs: [null, { title: {}, author_name: [], number_of_pages_median: 0, cover_i: '../' }] })
    if (pathname === '/covers/b/id/8-M.jpg') return reply.writeHead(302, { location: '7-M.jpg' }).end()
    if (pathname === '/covers/b/id/9-M.jpg')
      return reply.writeHead(302, { location: `${url.replace('127.0.0.1', 'localhost')}/secret` }).end()
    if (pathname.startsWith('/covers/b/id/7-')) return reply.end(COVER)
    if (pathname === '/works/W0.json') return json({ description: { value: '湘西小城的故事。' }, subjects: ['小说', { name: '湘西' }] })
    if (q === `ISBN:${KNOWN_ISBN}`)
      return json({ [q]: { title: '围城', authors: [{ name: '钱锺书' }], publish_date: '1991', number_of_pages: 359 } })
    if (pathname === '/search.json' && q === '边城') {
      const offset = Number(searchParams.get('offset'))
      const facts = { author_name: ['沈从文'], first_publish_year: 1934, number_of_pages_median: 180, cover_i: 7, ratings_average: 4.25 }
      const docs = Array.from({ length: 23 }, (_, i) => ({
        key: `/works/W${i}`,
        title: `边城 ${i + 1}`,
        subject: ['小说'],
        ratings_count: 8,
        ...facts,
      }))
      return json({ numFound: docs.length, docs: docs.slice(offset, offset + 20) })
    }
    if (q === 'intitle:呐喊') {
      const industryIdentifiers = [10, 13].map((digits) => ({ type: `ISBN_${digits}`, identifier: String(digits) }))
      const volumes = [{ title: '呐喊', publishedDate: '1923-08', industryIdentifiers }, { title: '彷徨' }]
      return json({ totalItems: 2, items: volumes.map((volumeInfo) => ({ id: 'v', volumeInfo })) })
    }
    return json({})
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  Object.assign(settings, {
    bookCatalogueUrl: url,
    bookCoversUrl: `${url}/covers`,
    bookVolumesUrl: `${url}/books/v1`,
    bookVolumeCoversUrl: `${url}/thumbnails`,
  })
  return { url, asked, close: () => server.close().closeAllConnections() }
}
