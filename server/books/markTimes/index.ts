import type { Book } from '../../book'
import { demo } from './demo'
import thing from './thing'
import thingRecord from './thingRecord'
import { keepUnits } from './units'

export default {
  kinds: [thing, thingRecord],
  demo,
  migrations: { 'thingRecord.units': keepUnits },
  manual: `<p>上次理发是哪天？这个月跑了几次步？给这样的事建一张卡片，每发生一次就记一笔。</p>
<ol><li>点右下角的加号新建事件，可以添加数值、文本、单选、多选、开关、图片和评分七种属性。</li><li>点卡片上的加号记录一次。打开“快速记录”的事件不用填表，点一下就按默认值记好。</li><li>点卡片查看日历和每一条记录，右上角可以编辑、归档或删除事件。</li><li>打开分类右边的排序按钮，长按卡片拖动排序；统计按钮里有每周、每月的次数，可以导出为图片。</li></ol>
<p>修改属性不影响以前的记录。快速记录可以删除，不能编辑。</p>`,
} satisfies Book
