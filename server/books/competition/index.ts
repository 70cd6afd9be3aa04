import type { Book } from '../../book'
import { onlyHere } from '../../onlyHere'
import { phoneDemo } from './demo'

export default {
  phoneDemo,
  manual: `<p>给两支队伍一局一局地记分。</p>
<ol><li>选好类型和局数，填上队名，点“开始比赛”。</li><li>用加减号记分，打完一局点“结束本局”，最后一局点“结束比赛”。</li><li>点“保存记录”，之后可以在“历史记录”里查看。</li></ol>
<p>乒乓球、羽毛球和排球看谁赢的局多，其他比赛和局数相同时看各局的总得分，总分也相同为平局。离开记分器也不要紧，没打完的比赛下次打开时继续。</p>
${onlyHere('比赛记录')}`,
} satisfies Book
