import { type Book, type BookLog, type CountedLog, FINISHED, type BookMark, READING, WANTED } from '.'
import { sum } from '../../decimal'
import { toldAtFirst } from '../../marks'

export type Progress = Pick<Book, 'currentPage' | 'status' | 'finishTime'>
type Marked = Pick<Book, 'totalPage' | 'createTime'> & { marks: readonly BookMark[] }

/** A book's place, status and finish date follow from its sittings and the user's own marks, each at its moment. */
export function progressOf({ marks, totalPage, createTime }: Marked, sittings: readonly BookLog[]): Progress & { currentPage: number } {
  const told = toldAtFirst(marks, 'currentPage')
  let [currentPage, status, finishTime]: [number, Book['status'], string] = [0, READING, '']
  const steps = [
    ...marks.map((mark) => ({ ...mark, isByHand: 1, isEnd: 0 })),
    ...sittings.map(({ startTime: at, endPage, isEnd }) => ({
      at,
      currentPage: at < createTime ? Math.max(endPage, told) : endPage,
      status: undefined,
      isByHand: 0,
      isEnd,
    })),
  ].sort((a, b) => a.at.localeCompare(b.at) || a.isByHand - b.isByHand || (a.currentPage ?? 0) - (b.currentPage ?? 0))
  for (const step of steps) {
    currentPage = step.currentPage ?? currentPage
    if (step.status !== undefined) status = step.status
    else if (step.isEnd) status = FINISHED
    else if (!step.isByHand && status === WANTED) status = READING
    finishTime = status === FINISHED ? finishTime || step.at : ''
  }
  // The page count may have been lowered since.
  return { currentPage: Math.min(currentPage, totalPage || currentPage), status, finishTime }
}

/** What a new book says of itself holds from the beginning; only that it is finished happens now. */
export const firstMarks = ({ currentPage, status }: Progress, moment: string): BookMark[] =>
  status === FINISHED
    ? [
        { at: '', currentPage: currentPage ?? 0 },
        { at: moment, status },
      ]
    : [{ at: '', currentPage: currentPage ?? 0, status }]

/** Those of a book, also of one that was written before they were kept: they explain how it stands. */
export function marksOf(book: Book, sittings: readonly BookLog[]): readonly BookMark[] {
  if (book.marks) return book.marks
  const first = [...sittings].sort((a, b) => a.startTime.localeCompare(b.startTime))[0]
  if (!first) return firstMarks(book, book.finishTime || book.createTime)
  const marks: BookMark[] = [{ at: '', currentPage: Math.max(0, first.startPage - 1) }]
  const told = progressOf({ ...book, marks }, sittings)
  if (told.currentPage !== (book.currentPage ?? 0)) marks.push({ at: book.updateTime, currentPage: book.currentPage ?? 0 })
  if (told.status !== book.status) marks.push({ at: book.finishTime || book.updateTime, status: book.status })
  return marks
}

interface PagesRead {
  /** Oldest first. */
  logs: CountedLog[]
  /** Pages that no sitting tells of: the user set a later place by hand, or finished the book. */
  others: { time: string; pages: number }[]
}

/** When the book was read to its end: by a sitting, which stays true when it is read again, or by hand. */
export const finishesOf = ({ status, finishTime, createTime }: Book, sittings: readonly BookLog[]) =>
  [
    ...sittings.flatMap(({ isEnd, startTime }) => (isEnd ? startTime : [])),
    ...(status === FINISHED ? [finishTime || createTime] : []),
  ].sort()

/** Pages that are read; no two stretches share one. */
type Read = { from: number; to: number }[]
/** Reads on, and tells how many of the pages are new. */
function readOn(read: Read, from: number, to: number): number {
  if (to < from) return 0
  const met = read.filter((old) => old.from <= to && old.to >= from)
  const joined = { from: Math.min(from, ...met.map((old) => old.from)), to: Math.max(to, ...met.map((old) => old.to)) }
  read.splice(0, Infinity, ...read.filter((old) => !met.includes(old)), joined)
  return joined.to - joined.from + 1 - sum(met.map((old) => old.to - old.from + 1))
}

/** Each page counts once, for whoever read it first, and once more for each time that the book is begun again after its end. */
export function pagesRead(book: Book, sittings: readonly BookLog[]): PagesRead {
  const { totalPage, currentPage, createTime } = book
  const places = marksOf(book, sittings).filter(({ currentPage }) => currentPage !== undefined)
  const finishes = finishesOf(book, sittings)
  const stretches: { time: string; from: number; to: number; log?: BookLog }[] = [
    ...sittings.map((log) => ({ time: log.startTime, from: log.startPage, to: log.endPage, log })),
    // A place that was corrected downwards later wasn't reached.
    ...places.map(({ at }, i) => ({
      time: at || createTime,
      from: 1,
      to: Math.min(...places.slice(i).map((place) => place.currentPage!)),
    })),
    ...finishes.slice(0, 1).map((time) => ({ time, from: 1, to: totalPage || currentPage || 0 })),
  ]
  stretches.sort((a, b) => a.time.localeCompare(b.time) || Number(!a.log) - Number(!b.log) || a.from - b.from || a.to - b.to)
  // Whoever reads on from page 100 has read those before it by then.
  const last = stretches.findLast(({ log }) => log)
  if (last) stretches.push({ time: last.time, from: 1, to: currentPage ?? 0 })

  const [ever, again]: [Read, Read] = [[], []]
  /** The end after which the book was begun again last. */
  let begun = ''
  const result: PagesRead = { logs: [], others: [] }
  for (const { time, log, ...stretch } of stretches) {
    // There is no page 0, and the page count may have been lowered since.
    const [from, to] = [Math.max(1, stretch.from), Math.min(stretch.to, totalPage || Infinity)]
    const pages = readOn(ever, from, to)
    if (!log) {
      if (pages) result.others.push({ time, pages })
      continue
    }
    // On that day, or from the middle to the end, it is the same reading: its last sittings are often written after it.
    const end = finishes.findLast((finish) => finish.slice(0, 10) < time.slice(0, 10)) ?? ''
    if (end > begun && !(log.isEnd && from > 1)) {
      begun = end
      again.length = 0
    }
    result.logs.push({ ...log, newPages: begun ? readOn(again, from, to) : pages })
  }
  return result
}
