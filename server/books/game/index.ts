import type { Book } from '../../book'
import { onlyHere } from '../../onlyHere'
import { phoneDemo } from './demo'

export default {
  phoneDemo,
  manual: `<p>记下玩过的乙女游戏和剧情手游：进度、时长、花费，还有喜欢的角色。</p>
<ol><li>选好“乙女游戏”或“剧情手游”，点加号添加，只有名称是必填的。</li><li>点卡片进入详情，添加角色；乙女游戏还可以在“游玩手账”里记下心动时刻和截图。</li><li>长按卡片可以编辑、管理角色或删除。删除游戏时，它的角色和手账会一起删除。</li></ol>
${onlyHere('这些记录和图片')}`,
} satisfies Book
