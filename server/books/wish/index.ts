import type { Book } from '../../book'
import { demo } from './demo'
import wish from './wish'
import wishSub from './wishSub'

export default {
  kinds: [wish, wishSub],
  demo,
  manual: `<p>写下一个愿望，把它拆成几件做得到的小事。任务全部完成，愿望就实现了。</p>
<ol><li>创建愿望，给它选一个颜色。</li><li>点愿望进入任务列表，添加任务。</li><li>做完一件就点左边的圆圈，可以顺手写一句感想；再点一次取消完成。</li><li>长按愿望或任务可以编辑、删除。</li></ol>
<p>完成感想会替换任务原来的备注。删除愿望时，它的任务也一起删除。</p>`,
} satisfies Book
