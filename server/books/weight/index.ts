import type { Book } from '../../book'
import { demo } from './demo'
import height from './height'
import weight from './weight'

export default {
  kinds: [height, weight],
  demo,
  manual: `<p>早晚各称一次，体重的走势、BMI 和离目标还有多远都会自动算好。</p>
<ol><li>先点身高和目标体重旁的铅笔，改成自己的数字。</li><li>点“记录早上”或“记录晚上”输入体重；点键盘上的日期可以补记。</li><li>在“历史记录”里按列表或日历查看、修改和删除。</li><li>点右上角添加家人，每人可以选用 kg 或斤；点顶部的名字切换。</li></ol>
<p>比较两天的体重时以早上的为准，早上没有记录就用晚上的。更换单位后，以前的记录会自动换算。</p>`,
} satisfies Book
