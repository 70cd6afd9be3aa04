import type { Book } from '../../book'
import { outfits, pieces } from './clothes'
import clothesRecord from './clothesRecord'
import { demo } from './demo'

export default {
  kinds: [pieces, outfits, clothesRecord],
  demo,
  manual: `<p>把衣服拍下来放进衣橱，拼成搭配，再记下每天穿了什么。</p>
<ol><li>点右下角的加号添加衣服，照片可以自由裁剪；分类、颜色、季节等选项都由你自己添加。</li><li>点右上角的衣架进入搭配，选几件单品放上画布：单指拖动，双指缩放和旋转，也可以拉动四角和顶上的圆点。</li><li>点右上角的日历，选一天，把搭配、单品或当天的照片记进去。</li></ol>
<p>没有分类的衣服和搭配都在“无”里。</p>`,
} satisfies Book
