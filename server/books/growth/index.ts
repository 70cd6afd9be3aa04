import type { Book } from '../../book'
import { onlyHere } from '../../onlyHere'
import { phoneDemo } from './demo'

export default {
  phoneDemo,
  manual: `<p>记下孩子的身高、体重和头围，和 3 至 7 岁同龄孩子的参考范围画在一起。</p>
<ol><li>先把出生日期改成孩子的生日。</li><li>选择测量日期，填写至少一项，点“添加记录”。</li><li>填错了就用同一天再添加一次：每个月龄只画最新的一次测量。</li></ol>
<p>P50 是中位数，大多数孩子落在 P3 和 P97 之间。参考值来自世界卫生组织（WHO）儿童生长标准和 2007 年生长参考，取男孩和女孩的平均值，整岁之间按直线估算；头围的标准只到 5 岁。曲线仅供参考，不能代替医生的判断。</p>
${onlyHere('这些记录')}`,
} satisfies Book
