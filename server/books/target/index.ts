import type { Book } from '../../book'
import { demo } from './demo'
import target from './target'
import targetLog from './targetLog'

export default {
  kinds: [target, targetLog],
  demo,
  manual: `<p>给想做成的事定一个数量和期限，比如半年读 12 本书、一个月跑 100 公里，一步一步看着它完成。</p>
<ol><li>点右下角的加号，填写总量、每次增量和起止日期，增量可以是小数。</li><li>点卡片上的加号或减号更新进度，可以改这一次的数量和时间，也可以写一句心得。</li><li>点卡片查看每一次记录，点铅笔修改心得和时间。</li><li>详情右上角可以编辑、更换背景、归档或删除。</li></ol>
<p>记多了就用减号减回来。归档的目标在列表右上角的归档箱里。</p>`,
} satisfies Book
