import type { Book } from '../../book'
import { onlyHere } from '../../onlyHere'
import { phoneDemo } from './demo'

export default {
  phoneDemo,
  manual: `<p>给几个人各排一张班表，谁哪天上什么班一目了然。</p>
<ol><li>点标题选择人员，在“人员管理”里增删。</li><li>点右上角的铅笔，选一天，再点班次：填好后会自动跳到下一天，连着点就能排出一轮。</li><li>点垃圾桶清除选中的那一天，在“班次管理”里修改班次。</li></ol>
${onlyHere('排班表')}`,
} satisfies Book
