import type { Book } from '../../book'
import { demo } from './demo'
import drinkLog from './drinkLog'
import drinkTarget from './drinkTarget'

export default {
  kinds: [drinkLog, drinkTarget],
  demo,
  manual: `<p>每喝一杯记一笔，看着杯子一点点装满。</p>
<ol><li>第一次使用先定下每日目标，也可以添加几个每天提醒的时间。</li><li>点右下角的加号，选饮品，点一个常用的量或自己输入，再点“完成”。</li><li>右上角的日历和统计可以回看每一天；在统计里点开某一天，可以修改或删除记录。</li></ol>
<p>目标、提醒和饮品分类都在右上角的设置里。不选饮品也能记录，会记为“饮水”。</p>`,
} satisfies Book
