import type { Book } from '../../book'
import { onlyHere } from '../../onlyHere'
import { phoneDemo } from './demo'

export default {
  phoneDemo,
  manual: `<p>把一周的课排在一张表上，单周、双周或指定的几周都可以。</p>
<ol><li>点选空白的格子，再点“添加课程”；点已有的课程可以修改或删除。</li><li>同一个格子单双周上不同的课：用右上角的加号添加第二门。</li><li>点秒表图标设置每节课的时间。课节由所有课表共用，有课程的课节不能删除。</li><li>点标题切换或新增课表，点导出图标把这一周存成图片。</li></ol>
${onlyHere('课表')}`,
} satisfies Book
