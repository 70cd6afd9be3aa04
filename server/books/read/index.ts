import { reading } from '../../../model/books/read/pages'
import type { Book } from '../../book'
import { tellFacts } from '../../progress'
import book from './book'
import bookLog from './bookLog'
import bookRecords from './bookRecords'
import { demo } from './demo'

export default {
  kinds: [book, bookLog, bookRecords],
  upgrades: { 'book.facts': tellFacts(reading, 'book', 'bookLog', 'bookId') },
  demo,
  manual: `<p>把在读、想读和读过的书放上书架，记下每次读到哪里，留住打动你的句子。</p>
<ol><li>点加号手动添加一本书；点搜索框里的扫码按钮，可以扫条形码或在线搜书。</li><li>打开一本书，点“记录进度”填写页码，读到最后一页会自动标为已读。</li><li>记错了，在“查看记录”里删掉那一次，进度会退回去。重复读到的页，在详情、日历和统计里只算一次。</li><li>点“记录书摘”写下原文和心得。长按一本书可以编辑或删除。</li></ol>
<p>右上角是阅读日历和阅读统计。</p>`,
} satisfies Book
