import type { Book } from '../../book'
import { demo } from './demo'
import expense from './expense'
import expenseType from './expenseType'

export default {
  kinds: [expenseType, expense],
  demo,
  manual: `<p>记下垫付的每一笔钱，随时知道还有多少没报回来。</p>
<ol><li>点右下角的加号，填写金额，选择分类和日期。</li><li>钱到账后点记录左边的圆圈，它就移到「已报销」；在那里再点一次可以移回来。</li><li>点记录可以修改，长按可以删除；右上角的日历用来切换年份。</li></ol>
<p>在添加页点「管理分类」可以增删分类，分类在返回时自动保存。删除分类后，已有的记录不变。</p>`,
} satisfies Book
