import {
  type OnlineBookItem,
  type OnlineSearchResult,
  type OnlineWorkDetail,
  PAGE_SIZE,
  SOURCES,
  UNKNOWN,
} from '../../../model/books/read/online'
import { Refusal } from '../../../model/refusal'
import { type Reading, readId } from '../../call'
import { type Service, relay, relayJson } from '../../outside/relay'
import type { Settings } from '../../settings'
import { endingOf } from '../../uploads'

/* Asks the public book catalogue and a second books service. Their replies come from strangers, so any part may be anything. */

type Values = Record<string, unknown>
const record = (value: unknown) => (value && typeof value === 'object' ? value : {}) as Values
const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
const text = (value: unknown) => (typeof value === 'string' ? value : '')
const number = (value: unknown) => (typeof value === 'number' && value > 0 ? value : 0)
/** An entry is a text, or an object with a name. */
const names = (value: unknown) => list(value).flatMap((entry) => text(entry) || text(record(entry).name) || [])
const authors = (value: unknown) => (Array.isArray(value) ? names(value).join(', ') : '未知作者')

const service = (settings: Settings, url: string): Service => ({
  title: '图书服务',
  url,
  timeout: settings.bookTimeout,
  maxBytes: 4 * 1024 * 1024,
})
/** The catalogue and its covers. It refuses programs that don't say whom to contact. */
const catalogue = (settings: Settings, url = settings.bookCatalogueUrl): Service => ({
  ...service(settings, url),
  contact: /[^\s<>"]+@[^\s<>"]+/.exec(settings.mailFrom)?.[0],
  store: settings.bookCoverStore,
})
const coverOf = ({ bookCoversUrl }: Settings, id: unknown, size: 'M' | 'L') =>
  number(id) ? `${bookCoversUrl.replace(/\/$/, '')}/b/id/${number(id)}-${size}.jpg` : ''

function asked(value: unknown, complaint: string): string {
  if (!text(value).trim() || text(value).length > 200) throw new Refusal(complaint)
  return text(value)
}

export async function getBookByISBN({ input, house: { settings } }: Reading): Promise<OnlineBookItem | null> {
  const isbn = asked(input.isbn, 'ISBN不正确')
  const key = `ISBN:${isbn}`
  const { bytes } = await relay(catalogue(settings), 'api/books', { query: { bibkeys: key, format: 'json', jscmd: 'data' } })
  let entry: unknown
  try {
    entry = record(JSON.parse(bytes.toString()))[key]
  } catch {
    // An error page has no entry.
  }
  if (!entry) return null
  const found = record(entry)
  return {
    id: text(found.key),
    title: text(found.title) || '未知书名',
    authorsText: authors(found.authors) || '未知作者',
    publishYear: text(found.publish_date) || UNKNOWN,
    publisher: names(found.publishers)[0] ?? '未知出版社',
    isbn,
    pages: number(found.number_of_pages) || UNKNOWN,
    subject: names(found.subjects),
    coverUrl: text(record(found.cover).medium),
    coverUrlLarge: text(record(found.cover).large),
    source: '扫码查询',
  }
}

/** A search only returns the fields that it is asked for. */
const FIELDS = [
  'key',
  'title',
  'author_name',
  'first_publish_year',
  'publisher',
  'isbn',
  'language',
  'number_of_pages_median',
  'subject',
  'cover_i',
  'ratings_average',
  'ratings_count',
].join()
/**
 * The service refuses searches with fewer than three characters, which many Chinese titles have. Quotation marks count as
 * characters.
 */
const searchable = (keyword: string) => ([...keyword].length < 3 ? `"${keyword.replaceAll('"', '')}"` : keyword)

async function searchCatalogue(settings: Settings, keyword: string, offset: string, isChinese: boolean): Promise<OnlineSearchResult> {
  const query = { q: searchable(keyword), ...(isChinese && { language: 'chi' }), offset, limit: String(PAGE_SIZE), fields: FIELDS }
  const reply = record(await relayJson(catalogue(settings), 'search.json', { query }))
  const itemOf = (doc: Values): OnlineBookItem => ({
    id: text(doc.key),
    title: text(doc.title) || '未知书名',
    authorsText: authors(doc.author_name),
    publishYear: number(doc.first_publish_year) || text(doc.first_publish_year) || UNKNOWN,
    publisher: Array.isArray(doc.publisher) ? text(doc.publisher[0]) : '未知出版社',
    isbn: text(list(doc.isbn)[0]),
    language: text(list(doc.language)[0]) || UNKNOWN,
    pages: number(doc.number_of_pages_median) || UNKNOWN,
    subject: names(doc.subject).slice(0, 5),
    coverUrl: coverOf(settings, doc.cover_i, 'M'),
    coverUrlLarge: coverOf(settings, doc.cover_i, 'L'),
    ratingsAverage: number(doc.ratings_average),
    ratingsCount: number(doc.ratings_count),
    ...(isChinese && { source: SOURCES.douban }),
  })
  return { total: number(reply.numFound), books: list(reply.docs).map(record).map(itemOf) }
}

function volumeOf({ id, volumeInfo }: Values): OnlineBookItem {
  const info = record(volumeInfo)
  const identifiers = list(info.industryIdentifiers).map(record)
  const isbn = (kind: string) => text(identifiers.find(({ type }) => type === kind)?.identifier)
  const { thumbnail, large } = record(info.imageLinks)
  return {
    id: text(id),
    title: text(info.title) || '未知书名',
    authorsText: authors(info.authors),
    publishYear: text(info.publishedDate).slice(0, 4) || UNKNOWN,
    publisher: text(info.publisher) || '未知出版社',
    isbn: isbn('ISBN_13') || isbn('ISBN_10'),
    language: text(info.language) || UNKNOWN,
    pages: number(info.pageCount) || UNKNOWN,
    subject: names(info.categories),
    coverUrl: text(thumbnail),
    coverUrlLarge: text(large) || text(thumbnail),
    ratingsAverage: number(info.averageRating),
    ratingsCount: number(info.ratingsCount),
  }
}

async function searchVolumes(settings: Settings, keyword: string, startIndex: string): Promise<OnlineSearchResult> {
  const q = keyword.length > 1 ? `intitle:${keyword}` : keyword
  const query = {
    q,
    startIndex,
    maxResults: String(PAGE_SIZE),
    langRestrict: 'zh',
    printType: 'books',
    orderBy: 'relevance',
    // Without a key, everybody shares one quota, which is usually used up.
    ...(settings.bookVolumesKey && { key: settings.bookVolumesKey }),
  }
  const reply = record(await relayJson({ ...service(settings, settings.bookVolumesUrl), setting: 'BOOK_VOLUMES' }, 'volumes', { query }))
  const books = list(reply.items).map(record).map(volumeOf)
  return { total: number(reply.totalItems), books: books.filter(({ title }) => title.includes(keyword) || keyword.includes(title)) }
}

export async function searchBooks({ input, house: { settings } }: Reading): Promise<OnlineSearchResult> {
  const keyword = asked(input.keyword, '搜索关键词不正确')
  const offset = String((Math.max(readId(input.page), 1) - 1) * PAGE_SIZE)
  return input.source === 'google'
    ? searchVolumes(settings, keyword.trim(), offset)
    : searchCatalogue(settings, keyword, offset, input.source === 'douban')
}

export async function getBookDetail({ input, house: { settings } }: Reading): Promise<OnlineWorkDetail> {
  if (!/^\/works\/\w{1,40}$/.test(text(input.key))) throw new Refusal('书籍编号不正确')
  const work = record(await relayJson(catalogue(settings), `${text(input.key)}.json`))
  return {
    title: text(work.title),
    description: text(work.description) || text(record(work.description).value),
    subjects: names(work.subjects),
    created: text(record(work.created).value),
    lastModified: text(record(work.last_modified).value),
    covers: list(work.covers).flatMap((id) => coverOf(settings, id, 'L') || []),
  }
}

/** Only fetches pictures whose address starts with one of the two cover addresses in the settings. */
export async function getBookCover({ input, house: { settings } }: Reading): Promise<string> {
  // The services use http or https for their covers. The settings decide which one is used here.
  const bare = (url: string) => url.replace(/^https?:\/\//, '')
  const pathIn = ({ url }: Service) => {
    const [address, home] = [bare(text(input.url)), bare(url).replace(/\/*$/, '/')]
    return address.startsWith(home) ? address.slice(home.length) : ''
  }
  const covers = [catalogue(settings, settings.bookCoversUrl), service(settings, settings.bookVolumeCoversUrl)].find(pathIn)
  if (!covers) throw new Refusal('封面地址不正确')
  const { status, bytes } = await relay(covers, pathIn(covers))
  if (status !== 200) throw new Refusal('图书服务暂时不可用，请稍后再试')
  return `data:image/${endingOf(bytes).replace('jpg', 'jpeg')};base64,${bytes.toString('base64')}`
}
