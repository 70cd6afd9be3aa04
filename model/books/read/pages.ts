import { type Book, type BookLog, type CountedLog, FINISHED, READING, WANTED } from '.'
import { sum } from '../../decimal'
import { type Course, follow } from '../../progress'

export const endsBook = ({ endPage }: BookLog, { totalPage }: Book) => !!totalPage && endPage >= totalPage

/** A book follows its sittings. */
export const reading: Course<Book, BookLog> = {
  states: [READING, WANTED, FINISHED],
  lastOf: ({ totalPage }) => totalPage,
  countsFurthest: true,
  entryOf: (log, book) => ({ at: log.startTime, place: log.endPage, isEnd: endsBook(log, book) }),
  saidBy: ({ status, currentPage }) => ({ status, place: currentPage ?? 0 }),
  standing: ({ status, place, since }) => ({ status: status as Book['status'], currentPage: place, finishTime: since }),
}

interface PagesRead {
  /** Oldest first. */
  logs: CountedLog[]
  /** Pages that no sitting tells of: the user set a later place by hand, or finished the book. */
  others: { time: string; pages: number }[]
  /** When the book was read to its end. */
  finishes: string[]
}

interface Stretch {
  from: number
  to: number
}
/** One that a sitting tells of has its `log`. */
type Told = Stretch & { time: string; log?: BookLog }

const lengthOf = ({ from, to }: Stretch) => to - from + 1

/** Answers of each stretch how many of its pages are read for the first time. */
function pageCounter() {
  /** No two of them share a page. */
  let read: Stretch[] = []
  return ({ from, to }: Stretch): number => {
    if (to < from) return 0
    const isMet = (old: Stretch) => old.from <= to && old.to >= from
    const met = read.filter(isMet)
    const joined = { from: Math.min(from, ...met.map((old) => old.from)), to: Math.max(to, ...met.map((old) => old.to)) }
    read = [...read.filter((old) => !isMet(old)), joined]
    return lengthOf(joined) - sum(met.map(lengthOf))
  }
}

/** What was read by when, oldest first: each sitting, and all before a place that the user told of himself or an end. */
function stretchesOf(book: Book, sittings: readonly BookLog[], end?: { at: string; place: number }) {
  const { facts, createTime, totalPage, currentPage } = book
  const stretches: Told[] = sittings.map((log) => ({ time: log.startTime, from: log.startPage, to: log.endPage, log }))
  // A place that was corrected downwards later wasn't reached.
  let lowest = Infinity
  for (const { at, place } of facts.toReversed()) {
    if (place === undefined) continue
    lowest = Math.min(lowest, place)
    stretches.push({ time: at || createTime, from: 1, to: lowest })
  }
  if (end) stretches.push({ time: end.at, from: 1, to: totalPage || end.place })
  stretches.sort((a, b) => a.time.localeCompare(b.time) || Number(!a.log) - Number(!b.log) || a.from - b.from || a.to - b.to)
  // Whoever reads on from page 100 has read those before it by then.
  const last = stretches.findLast(({ log }) => log)
  if (last) stretches.push({ time: last.time, from: 1, to: currentPage ?? 0 })
  return stretches
}

/** Each page counts once, for whoever read it first, and once more for each time that the book is begun again after its end. */
export function pagesRead(book: Book, sittings: readonly BookLog[]): PagesRead {
  const { ends } = follow(reading, book, sittings)
  const finishes = ends.map(({ at }) => at)
  const result: PagesRead = { logs: [], others: [], finishes }
  const countEver = pageCounter()
  let countAgain = pageCounter()
  /** The end after which the book was begun again last. */
  let begun = ''
  for (const { time, log, from, to } of stretchesOf(book, sittings, ends[0])) {
    // There is no page 0, and the page count may have been lowered since.
    const stretch = { from: Math.max(1, from), to: Math.min(to, book.totalPage || Infinity) }
    const pages = countEver(stretch)
    if (!log) {
      if (pages) result.others.push({ time, pages })
      continue
    }
    // On that day it is the same reading: its last sittings are often written after it.
    const end = finishes.findLast((finish) => finish.slice(0, 10) < time.slice(0, 10)) ?? ''
    if (end > begun) {
      begun = end
      countAgain = pageCounter()
    }
    result.logs.push({ ...log, newPages: begun ? countAgain(stretch) : pages })
  }
  return result
}
