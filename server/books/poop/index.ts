import type { Book } from '../../book'
import { demo } from './demo'
import stool from './stool'

export default {
  kinds: [stool],
  demo,
  manual: `<p>记下每一次的用时、形状和感觉，肠道的变化就看得见。</p>
<ol><li>点“开始记录”计时，结束后点“保存记录”；不想计时，就点旁边的闪电，按五分钟记一次。</li><li>选好形状、颜色和其他状况，点右上角的“保存”。</li><li>右上角的日历和列表可以回看；点记录修改，长按删除。</li></ol>
<p>退出计时页面，这次计时就不再保留。健康率是当月没有血的记录所占的比例，不能代替医生的判断。</p>`,
} satisfies Book
