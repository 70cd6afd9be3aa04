import type { Book } from '../../book'
import { type Store, sql } from '../../store'
import { demo } from './demo'
import gift from './gift'
import giftBook from './giftBook'

function trimNames(store: Store) {
  for (const { id, name } of store.all<{ id: number; name: string }>(sql`SELECT "id", "name" FROM "gift"`)) {
    const trimmed = name.trim()
    if (trimmed && trimmed !== name) store.run(sql`UPDATE "gift" SET "name" = ${trimmed} WHERE "id" = ${id}`)
  }
}

export default {
  kinds: [gift, giftBook],
  migrations: { 'gift.name': trimNames },
  demo,
  manual: `<p>送出去的、收进来的礼金都记下，下次回礼心里有数。</p>
<ol><li>在“送礼”点加号，写下金额和姓名；点年份可以看往年或全部。</li><li>在“收礼”为婚礼、生日宴建一本礼簿，再把每一笔记进去。</li><li>点记录可以修改，长按可以删除。</li></ol>
<p>右上角的统计按姓名汇总往来，同一个人请写同样的名字。</p>`,
} satisfies Book
