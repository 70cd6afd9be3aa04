import { round } from '../../decimal'
import {
  type RecordOf,
  belongsTo,
  choice,
  code,
  fitting,
  flag,
  moment,
  ranged,
  recordKind,
  required,
  text,
  whole,
  worded,
  wordless,
} from '../../fields'
import { facts } from '../../progress'

export const [READING, WANTED, FINISHED, DROPPED] = [0, 1, 2, 3] as const
export const STATUS_NAMES = ['正在读', '想读', '已读', '弃读'] as const
export const BOOK_TYPES = ['电子书', '纸质书'] as const
export const STATUS_COLOURS = ['#8BA4B4', '#9BBFB3', '#A89BC9', '#C9A99B'] as const
const LAST_PAGE = 999_999

const page = (label: string) => ranged(whole(label, 0), 0, LAST_PAGE)
/** Words such as "免费" count as 0 in the sums. */
const typedNumber = (label: string) => fitting(text(12, label), (typed) => !(Number.parseFloat(typed) < 0), `${label}不能小于0`)

export const book = recordKind('book', {
  /** The path of an uploaded picture, or the address of an imported cover that couldn't be copied. */
  images: wordless(text(1000, '封面')),
  name: text(500, '书名'),
  author: text(500, '作者'),
  press: text(200, '出版社'),
  /** This isn't a `day`, because an import may only have a year or "未知". */
  pressDate: text(60, '出版日期'),
  wordCount: typedNumber('字数'),
  isbn: text(40, 'ISBN'),
  price: typedNumber('价格'),
  translateAuthor: text(100, '译者'),
  /** 0 is an e-book, 1 a paper book. */
  type: flag('书籍类型', BOOK_TYPES),
  totalPage: page('总页码'),
  currentPage: page('当前页码'),
  status: worded(code([READING, WANTED, FINISHED, DROPPED], '阅读状态'), STATUS_NAMES),
  /** The shelf that it is on. */
  category: choice('type', '书架'),
  /** Only the server writes this. It is empty unless the book is finished. */
  finishTime: moment(),
  facts,
})

/** A reading session. Its first and last page were both read. */
export const bookLog = recordKind('bookLog', {
  bookId: required(belongsTo('book', '书籍')),
  /** In minutes. */
  time: ranged(whole('阅读时长', 0), 0, 1440),
  startTime: required(moment('阅读日期')),
  startPage: required(page('开始页码')),
  endPage: required(page('结束页码')),
  isEnd: flag('读完'),
})

/** An excerpt. */
export const bookRecords = recordKind('bookRecords', {
  bookId: required(belongsTo('book', '书籍')),
  page: text(32, '页码'),
  excerpt: text(500, '书摘内容'),
  remark: text(500, '心得体会'),
  isTop: flag('置顶'),
})

export type Book = RecordOf<typeof book>
export type BookLog = RecordOf<typeof bookLog>
export type Excerpt = RecordOf<typeof bookRecords>
type Place = Pick<Book, 'currentPage' | 'totalPage'>

interface BookProgress {
  book: Book
  /** In minutes. */
  readTime: number
  readPage: number
  /** In days. */
  readNum: number
}

export interface CountedLog extends BookLog {
  /** How many of its pages weren't read in an earlier session, since the book was last started again. */
  newPages: number
}

export interface BookCountReply {
  statusBookMap: Record<Book['status'], Book[]>
  /** The books by the month in which they were added. */
  timeBookMap: Record<string, Book[]>
  /** The sessions by month. `remark` is the JSON text of a `BookGlance`. */
  timeBookLogMap: Record<string, (CountedLog & { remark: string })[]>
  /** The pages that were read outside any session, at their own times. */
  others: { time: string; pages: number; remark: string }[]
  addTotal: number
  /** Counts each page once for each time that the book is read, with or without a session. */
  pageAll: number
  readBookNum: number
  readDays: number
}
export type BookGlance = Pick<Book, 'id' | 'name' | 'author' | 'images' | 'status'> & Place

export const pagesOf = ({ startPage, endPage }: Pick<BookLog, 'startPage' | 'endPage'>) => Math.max(0, endPage - startPage + 1)

/** 0 if the number of pages isn't known, whatever the status is. */
export const percentRead = ({ currentPage, totalPage }: Place, decimals = 0) =>
  totalPage ? Math.min(100, round((100 * (currentPage ?? 0)) / totalPage, decimals)) : 0

/** A finished book has been read to its end, even if some of it is being read again. */
export const lastPageRead = ({ status, currentPage, totalPage }: Place & Pick<Book, 'status'>) =>
  (status === FINISHED && totalPage) || currentPage || 0

/** A book shows the page that was reached, even if the statistics know of fewer pages that were read. */
export function readingFigures({ book, readPage, readNum }: Omit<BookProgress, 'readTime'>) {
  const currentPage = lastPageRead(book)
  return {
    currentPage,
    percent: percentRead({ ...book, currentPage }, 2),
    pages: Math.max(readPage, book.totalPage ? currentPage : 0),
    days: Math.max(readNum, Number(book.status === FINISHED)),
  }
}

declare module '../../kinds' {
  interface Requests {
    listBookCount: { userId?: Id; queryMonth?: string; queryYear?: string }
  }
  interface Answers {
    appByCategoryBook: { type: { id: number; name: string }; books: Book[] }[]
    appProgressBook: BookProgress
    AppCountBook: { startTime: string; page: number }[]
    listBookCount: BookCountReply
  }
}
