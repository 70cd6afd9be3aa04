/* Books from the public book services. */

export const UNKNOWN = '未知'
export const PAGE_SIZE = 20

export const SOURCES = { open: 'Open Library', google: 'Google Books', douban: '豆瓣读书' } as const
export type Source = keyof typeof SOURCES

export interface OnlineBookItem {
  id: string
  title: string
  authorsText: string
  publishYear: number | string
  publisher: string
  isbn: string
  language?: string
  pages: number | typeof UNKNOWN
  subject: string[]
  coverUrl: string
  coverUrlLarge: string
  ratingsAverage?: number
  ratingsCount?: number
  source?: string
}

export interface OnlineSearchResult {
  total: number
  books: OnlineBookItem[]
}

export interface OnlineWorkDetail {
  title: string
  description: string
  subjects: string[]
  created: string
  lastModified: string
  covers: string[]
}

/** Fills the editor with a paper book that the user wants to read. Texts that are too long for a book are cut. */
export const importOf = ({ title, authorsText, publisher, publishYear, isbn, pages, coverUrl, coverUrlLarge }: OnlineBookItem) => ({
  id: 0,
  name: title.slice(0, 500),
  author: authorsText.slice(0, 500),
  press: publisher.slice(0, 200),
  pressDate: typeof publishYear === 'string' && publishYear.length === 4 ? `${publishYear}-01-01` : publishYear,
  isbn,
  totalPage: pages === UNKNOWN ? '' : pages,
  currentPage: 0,
  images: coverUrlLarge || coverUrl,
  status: 1,
  type: 1,
})

declare module '../../kinds' {
  interface Requests {
    getBookByISBN: { isbn: string }
    searchBooks: { source: Source; keyword: string; page: number }
    getBookDetail: { key: string }
    getBookCover: { url: string }
  }
  interface Answers {
    getBookByISBN: OnlineBookItem | null
    searchBooks: OnlineSearchResult
    getBookDetail: OnlineWorkDetail
    /** A `data:` address. */
    getBookCover: string
  }
}
