import { type Book, type BookCountReply, type BookGlance, DROPPED, FINISHED, READING, WANTED } from '../../../model/books/read'
import { pagesRead, reading } from '../../../model/books/read/pages'
import { monthOf } from '../../../model/day'
import { sum } from '../../../model/decimal'
import { groupBy } from '../../../model/group'
import { standingOf } from '../../../model/progress'
import { type Reading, isGiven } from '../../call'
import { during, readPeriod } from '../../period'
import { sql, within } from '../../store'
import { inTurns } from '../../turns'

const glanceAt = ({ id, name, author, images, status, totalPage, currentPage }: Book): BookGlance => ({
  id,
  name,
  author,
  images,
  status,
  totalPage,
  currentPage,
})

/** Counts a month or a year: its sessions, and the books that were added, read or finished in it. The current one also has the books being read. */
export async function countBooks(call: Reading): Promise<BookCountReply> {
  const { queryYear, queryMonth } = call.input
  const period = isGiven(queryYear) ? readPeriod(3, queryYear) : readPeriod(2, queryMonth || call.today)
  const isInPeriod = (time: string) => time >= period.from && time.slice(0, 10) <= period.to
  const sittings = call.house.kind('bookLog')
  const read = new Set((await sittings.rows(call, during('startTime', period))).map(({ bookId }) => bookId))
  // The facts contain what the user has set in the period, as text: "at":"2026-03-14 …".
  const isSaid = sql`"facts" LIKE ${`%"at":"${period.from.slice(0, isGiven(queryYear) ? 4 : 7)}-%`}`
  const isOpen = isInPeriod(call.today) ? sql`"status" = ${READING}` : sql`0`
  const rows = await call.house
    .kind('book')
    .rows(call, sql`${during('createTime', period)} OR ${isSaid} OR ${isOpen} OR ${within(sql`"id"`, [...read])}`)

  const ids = rows.map(({ id }) => id)
  const byBook = groupBy(await sittings.rows(call, within(sql`"bookId"`, ids)), ({ bookId }) => bookId)
  const counted = await inTurns(rows, (book) => ({ book, ...pagesRead(book, byBook.get(book.id) ?? []) }))
  const glances = new Map(rows.map((book) => [book.id, JSON.stringify(glanceAt(book))]))
  const logs = counted
    .flatMap((read) => read.logs)
    .filter(({ startTime }) => isInPeriod(startTime))
    .sort((a, b) => b.startTime.localeCompare(a.startTime) || b.id - a.id)
  const others = counted.flatMap(({ book, others }) =>
    others.filter(({ time }) => isInPeriod(time)).map((other) => ({ ...other, remark: glances.get(book.id)! })),
  )
  const isBefore = (time: string) => time.slice(0, 10) <= period.to
  /** The book as it stood at the end of the period. If it was marked as finished by mistake, its present state counts. */
  function atEnd({ book, finishes }: (typeof counted)[number]): Book {
    const facts = book.facts.filter(({ at }) => isBefore(at))
    const sittings = (byBook.get(book.id) ?? []).filter(({ startTime }) => isBefore(startTime))
    const stood = { ...book, ...standingOf(reading, { ...book, facts }, sittings) }
    return stood.status === FINISHED && !finishes.some(isBefore) ? book : stood
  }
  const books = isInPeriod(call.today) ? rows : await inTurns(counted, atEnd)
  const added = books.filter(({ createTime }) => isInPeriod(createTime))
  // A book that is being read again was still finished.
  const finished = books.filter((_, i) => counted[i]!.finishes.some(isInPeriod))
  const wereFinished = new Set(finished)
  const having = (wanted: Book['status'], among = books) => among.filter((book) => book.status === wanted && !wereFinished.has(book))

  return {
    statusBookMap: { [READING]: having(READING), [WANTED]: having(WANTED, added), [FINISHED]: finished, [DROPPED]: having(DROPPED) },
    timeBookMap: Object.fromEntries(groupBy(added, ({ createTime }) => monthOf(createTime))),
    timeBookLogMap: Object.fromEntries(
      groupBy(
        logs.map((log) => ({ ...log, remark: glances.get(log.bookId)! })),
        ({ startTime }) => monthOf(startTime),
      ),
    ),
    others,
    addTotal: added.length,
    pageAll: sum(logs.map(({ newPages }) => newPages)) + sum(others.map(({ pages }) => pages)),
    readBookNum: read.size,
    readDays: new Set(logs.map(({ startTime }) => startTime.slice(0, 10))).size,
  }
}
