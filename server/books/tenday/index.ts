import type { Book } from '../../book'
import { onlyHere } from '../../onlyHere'
import { phoneDemo } from './demo'

export default {
  phoneDemo,
  manual: `<p>把一年分成 36 个 10 天，每个 10 天定几个小目标，做完一轮就复盘一次。</p>
<ol><li>点“新建目标”，可以再写一个最小版本，留给没状态的日子。</li><li>点某一天的方块打卡：完成算一天，最小版本算半天，跳过不算。过去的日子可以补。</li><li>点“复盘”写下这 10 天的收获，点右上角查看全年回顾，点标题切换周期和年份。</li></ol>
<p>每年第 360 天之后的几天，都算作第 36 个 10 天的第 10 天。</p>
${onlyHere('这些记录')}`,
} satisfies Book
