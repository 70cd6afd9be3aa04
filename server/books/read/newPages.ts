import type { Book, BookLog, CountedLog } from '../../../model/books/read'
import { sum } from '../../../model/decimal'

/** All of a book's sittings, oldest first. Where they overlap, a page belongs to the one that read it first. */
export function withNewPages({ totalPage }: Book, logs: readonly BookLog[]): CountedLog[] {
  /** The stretches read so far; no two of them share a page. */
  let read: { from: number; to: number }[] = []
  return [...logs]
    .sort((a, b) => a.startTime.localeCompare(b.startTime) || a.id - b.id)
    .map((log) => {
      // There is no page 0, and the page count may have been lowered since.
      const [from, to] = [Math.max(1, log.startPage), Math.min(log.endPage, totalPage || Infinity)]
      if (to < from) return { ...log, newPages: 0 }
      const met = read.filter((old) => old.from <= to && old.to >= from)
      const joined = { from: Math.min(from, ...met.map((old) => old.from)), to: Math.max(to, ...met.map((old) => old.to)) }
      read = [...read.filter((old) => !met.includes(old)), joined]
      return { ...log, newPages: joined.to - joined.from + 1 - sum(met.map((old) => old.to - old.from + 1)) }
    })
}

export const newPagesOf = (logs: readonly CountedLog[]) => sum(logs.map(({ newPages }) => newPages))
