import { link } from '../../../model/books/website'
import type { Book } from '../../book'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { demo } from './demo'

export default {
  kinds: [ownedKind(link, { order: sql`"isTop" DESC, "id" DESC` })],
  demo,
  manual: `<p>把以后还想打开的网址记在这里，写一句说明，就不会忘记它是做什么用的。</p>
<ol><li>点右上角的加号，粘贴网址，协议头可以不写。</li><li>点卡片可以修改，点“访问”直接打开，点“复制”把网址放进剪贴板。</li><li>长按卡片可以置顶或删除。</li></ol>
<p>详细描述会加密保存，适合写下登录提示。</p>`,
} satisfies Book
