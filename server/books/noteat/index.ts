import type { Book } from '../../book'
import { onlyHere } from '../../onlyHere'
import { phoneDemo } from './demo'

export default {
  phoneDemo,
  manual: `<p>每天只在一段固定的时间里进食，其余时间禁食。这里会告诉你现在处于哪个阶段，还剩多久。</p>
<ol><li>在计时卡片右上角选择模式，新手可以从 16:8 开始。</li><li>选择进食窗口，或者自定义开始时间。</li><li>在“本周记录”里点一下当天，标记完成或未完成；每周一重新开始。</li></ol>
<p>暂停后计时会落后于时钟，点“重置”即可对齐。</p>
${onlyHere('设置和记录')}`,
} satisfies Book
