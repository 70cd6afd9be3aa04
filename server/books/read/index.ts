import { type Book as StoredBook, type BookLog, FINISHED } from '../../../model/books/read'
import { reading } from '../../../model/books/read/pages'
import { type Fact, follow } from '../../../model/progress'
import type { Book } from '../../book'
import { fillFacts } from '../../progress'
import { type Store, sql } from '../../store'
import book from './book'
import bookLog from './bookLog'
import bookRecords from './bookRecords'
import { demo } from './demo'

/**
 * A book that was entered as finished kept that day as its last one, even if the user has entered the real last session since.
 */
function fillFinishes(store: Store) {
  for (const row of store.all<StoredBook & { facts: string }>(sql`SELECT * FROM "book" WHERE "status" = ${FINISHED}`)) {
    const sittings = store.all<BookLog>(sql`SELECT * FROM "bookLog" WHERE "userId" = ${row.userId} AND "bookId" = ${row.id}`)
    const facts = JSON.parse(row.facts) as Fact[]
    const { status, since } = follow(reading, { ...row, facts }, sittings)
    if (status !== FINISHED) {
      // An earlier version didn't store that the user had set this.
      const said = JSON.stringify([...facts, { at: row.finishTime, status: FINISHED }])
      store.run(sql`UPDATE "book" SET "facts" = ${said} WHERE "id" = ${row.id}`)
    } else if (since !== row.finishTime) store.run(sql`UPDATE "book" SET "finishTime" = ${since} WHERE "id" = ${row.id}`)
  }
}

export default {
  kinds: [book, bookLog, bookRecords],
  migrations: { 'book.facts': fillFacts(reading, 'book', 'bookLog', 'bookId'), 'book.finishTime': fillFinishes },
  demo,
  manual: `<p>把在读、想读和读过的书放上书架，记下每次读到哪里，留住打动你的句子。</p>
<ol><li>点加号手动添加一本书；点搜索框里的扫码按钮，可以扫条形码或在线搜书。</li><li>打开一本书，点“记录进度”填写页码，读到最后一页会自动标为已读。</li><li>记错了，在“查看记录”里删掉那一次，进度会退回去。重复读到的页，在详情、日历和统计里只算一次。</li><li>点“记录书摘”写下原文和心得。长按一本书可以编辑或删除。</li></ol>
<p>右上角是阅读日历和阅读统计。</p>`,
} satisfies Book
