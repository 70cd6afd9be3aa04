import { type Book, type BookLog, type CountedLog, FINISHED, READING, WANTED } from '.'
import { sum } from '../../decimal'
import { type Course, follow } from '../../progress'

/** What the state of a book depends on. */
type Sitting = Pick<BookLog, 'startTime' | 'endPage'>

export const endsBook = ({ endPage }: Sitting, { totalPage }: Book) => !!totalPage && endPage >= totalPage

/** The state of a book follows from its reading sessions. */
export const reading: Course<Book, Sitting> = {
  states: [READING, WANTED, FINISHED],
  lastOf: ({ totalPage }) => totalPage,
  countsFurthest: true,
  entryOf: (log, book) => ({ at: log.startTime, place: log.endPage, isEnd: endsBook(log, book) }),
  settingOf: ({ status, currentPage }) => ({ status, place: currentPage ?? 0 }),
  standing: ({ status, place, since }) => ({ status: status as Book['status'], currentPage: place, finishTime: since }),
}

interface PagesRead {
  /** The oldest comes first. */
  logs: CountedLog[]
  /** Pages that were read outside any session, because the user set a later page or marked the book as finished. */
  others: { time: string; pages: number }[]
  /** When the book was finished. */
  finishes: string[]
}

interface Stretch {
  from: number
  to: number
}
/** `log` is there if the pages belong to a session. */
type Told = Stretch & { time: string; log?: BookLog }

const lengthOf = ({ from, to }: Stretch) => to - from + 1

/** Returns a function that counts the pages of a stretch that haven't been read before. */
function pageCounter() {
  /** The stretches never overlap. */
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

/**
 * The pages that were read at each time, oldest first. There is a stretch for each session, and one for each time when the user
 * set the current page or marked the book as finished.
 */
function stretchesOf(book: Book, sittings: readonly BookLog[], ends: ReturnType<typeof follow>['ends']) {
  const { facts, createTime, totalPage } = book
  const stretches: Told[] = sittings.map((log) => ({ time: log.startTime, from: log.startPage, to: log.endPage, log }))
  // If the user later sets an earlier page, this one wasn't really reached, unless the book was finished in between.
  let [lowest, next] = [Infinity, '']
  for (const { at, place } of facts.toReversed()) {
    if (place === undefined) continue
    if (ends.some((end) => end.at >= at && end.at < next)) lowest = Infinity
    next = at
    lowest = Math.min(lowest, place)
    stretches.push({ time: at || createTime, from: 1, to: lowest })
  }
  // A session that reaches the end doesn't say that the pages before it were read. Only the user does.
  const marks = facts.filter(({ at, status }) => status === FINISHED && ends.some((end) => end.at <= at))
  const [time] = [...ends.filter(({ day }) => day !== undefined), ...marks].map(({ at }) => at).sort()
  if (time) stretches.push({ time, from: 1, to: totalPage || ends[0]!.place })
  return stretches.sort((a, b) => a.time.localeCompare(b.time) || Number(!a.log) - Number(!b.log) || a.from - b.from || a.to - b.to)
}

/** Counts each page once, when it is first read. If the book is started again after its end, each page is counted once more. */
export function pagesRead(book: Book, sittings: readonly BookLog[]): PagesRead {
  const { ends } = follow(reading, book, sittings)
  const finishes = ends.map(({ at }) => at)
  const result: PagesRead = { logs: [], others: [], finishes }
  const countEver = pageCounter()
  let countAgain = pageCounter()
  /** The last time that the book was finished and then started again. */
  let begun = ''
  for (const { time, log, from, to } of stretchesOf(book, sittings, ends)) {
    // There is no page 0, and the number of pages may have been lowered since.
    const stretch = { from: Math.max(1, from), to: Math.min(to, book.totalPage || Infinity) }
    const pages = countEver(stretch)
    if (!log) {
      if (pages) result.others.push({ time, pages })
      continue
    }
    // A session on the day of the end still belongs to the same reading, since the last sessions are often entered late.
    const end = finishes.findLast((finish) => finish.slice(0, 10) < time.slice(0, 10)) ?? ''
    if (end > begun) {
      begun = end
      countAgain = pageCounter()
    }
    result.logs.push({ ...log, newPages: begun ? countAgain(stretch) : pages })
  }
  return result
}
