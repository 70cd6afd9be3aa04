import { expect, test } from 'vitest'
import type { Book, BookLog } from './books/read'
import { reading } from './books/read/pages'
import { type Fact, firstFacts, follow, withSetting } from './progress'

const [BEGUN, WISH, READ, DROPPED] = [0, 1, 2, 3]
type Step = { status?: number; place?: number } | { readTo: number }

test.each<[string, Step[], shown: [status: number, place: number]]>([
  ['finished on a page other than the last', [{ place: 300 }, { status: READ, place: 120 }], [READ, 120]],
  ['on its last page, and still being read', [{ status: WISH }, { status: BEGUN, place: 300 }], [BEGUN, 300]],
  [
    'given up where it was, after a second reading',
    [{ readTo: 300 }, { status: BEGUN }, { readTo: 80 }, { status: DROPPED }],
    [DROPPED, 80],
  ],
  ['back where it was before it was marked by mistake', [{ place: 80 }, { status: READ }, { status: BEGUN }], [BEGUN, 80]],
])('within one day, a book is %s', (_, steps, shown) => {
  const book = { createTime: '2026-03-14 08:00:00', totalPage: 300, facts: [] as Fact[] } as Book
  book.facts = firstFacts({ status: BEGUN, place: 0 }, reading.states, book.createTime)
  const logs: BookLog[] = []
  for (const [i, step] of steps.entries()) {
    const at = `2026-03-14 ${10 + i}:00:00`
    if ('readTo' in step) logs.push({ startTime: at, endPage: step.readTo } as BookLog)
    else book.facts = withSetting(reading, book, logs, step, at)
  }
  const { status, place } = follow(reading, book, logs)
  expect([status, place]).toEqual(shown)
})
