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
  const places = book.facts.filter(({ place }) => place !== undefined)
  const { ends } = follow(reading, book, sittings)
  const finishes = ends.map(({ at }) => at)
  const lowestSince = (i: number) => Math.min(...places.slice(i).map(({ place }) => place!))
  const stretches: { time: string; from: number; to: number; log?: BookLog }[] = [
    ...sittings.map((log) => ({ time: log.startTime, from: log.startPage, to: log.endPage, log })),
    // A place that was corrected downwards later wasn't reached.
    ...places.map(({ at }, i) => ({ time: at || createTime, from: 1, to: lowestSince(i) })),
    ...ends.slice(0, 1).map(({ at, place }) => ({ time: at, from: 1, to: totalPage || place })),
  ]
  stretches.sort((a, b) => a.time.localeCompare(b.time) || Number(!a.log) - Number(!b.log) || a.from - b.from || a.to - b.to)
  // Whoever reads on from page 100 has read those before it by then.
  const last = stretches.findLast(({ log }) => log)
  if (last) stretches.push({ time: last.time, from: 1, to: currentPage ?? 0 })

  const [ever, again]: [Read, Read] = [[], []]
  /** The end after which the book was begun again last. */
  let begun = ''
  const result: PagesRead = { logs: [], others: [], finishes }
  for (const { time, log, ...stretch } of stretches) {
    // There is no page 0, and the page count may have been lowered since.
    const [from, to] = [Math.max(1, stretch.from), Math.min(stretch.to, totalPage || Infinity)]
    const pages = readOn(ever, from, to)
    if (!log) {
      if (pages) result.others.push({ time, pages })
      continue
    }
    // On that day it is the same reading: its last sittings are often written after it.
    const end = finishes.findLast((finish) => finish.slice(0, 10) < time.slice(0, 10)) ?? ''
    if (end > begun) {
      begun = end
      again.length = 0
    }
    result.logs.push({ ...log, newPages: begun ? readOn(again, from, to) : pages })
  }
  return result
}
