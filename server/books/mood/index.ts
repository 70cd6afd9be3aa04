import type { Book } from '../../book'
import { demo } from './demo'
import mood from './mood'

export default {
  kinds: [mood],
  demo,
  manual: `<p>用一个表情记下心情，一个月的起伏在日历上一眼就能看到。</p>
<ol><li>点日历上的一天，选择表情，也可以写几句话。</li><li>点已有心情的一天可以查看、修改，或者再添加一条。</li><li>左右滑动切换月份；右上角的历史里有全部记录，长按可以删除。</li></ol>
<p>连续天数从今天或昨天往前数，中间空一天就重新开始。</p>`,
} satisfies Book
