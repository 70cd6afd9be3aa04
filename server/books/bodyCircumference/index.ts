import type { Book } from '../../book'
import { demo } from './demo'
import girth from './girth'

export default {
  kinds: [girth],
  demo,
  manual: `<p>记下胸围、腰围、臀围和四肢的围度，体重看不出的变化在这里能看到。</p>
<ol><li>点右下角的加号，只填想记的部位就可以。</li><li>点“切换”选择趋势图里的部位；点一条记录可以修改或删除。</li><li>“历史记录”里有跨月的趋势和对比表。</li></ol>
<p>对比表里的小字，是和上一次量过这个部位时相比的变化。</p>`,
} satisfies Book
