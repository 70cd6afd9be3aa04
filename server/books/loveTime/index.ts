import type { Book } from '../../book'
import { demo } from './demo'
import time from './time'

export default {
  kinds: [time],
  demo,
  manual: `<p>记下每一段时间花在了哪里。活动可以是习惯、目标、四象限事项、时间线，也可以是自己添加的分类。</p>
<ol><li>点右下角的加号，再点一个活动，就开始计时；可以同时计好几个，关掉应用也不会停。</li><li>做完后在“正在计时”里点对勾，确认时间后保存。</li><li>忘了计时，点“未记录”的空档就能补记。</li><li>点记录可以修改，长按可以删除。</li></ol>
<p>右上角可以切换列表、日视图和周视图，管理分类，查看统计。跨过午夜的记录，会分别算在前后两天里。</p>`,
} satisfies Book
