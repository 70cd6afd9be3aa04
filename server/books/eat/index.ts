import type { Book } from '../../book'
import { demo } from './demo'
import meals from './meals'

export default {
  kinds: [meals],
  demo,
  manual: `<p>记下每一餐吃了什么、花了多少、有多少热量。</p>
<ol><li>点右下角的加号，选好是哪一餐，其余都可以不填，照片最多九张。</li><li>点“识别卡路里”并选一张食物照片，热量会自动填好，也可以再改。</li><li>右上角可以打开周视图和饮食日历，搜索框按餐厅名称查找。</li></ol>
<p>识别时，照片会发给服务器配置的识别服务；没有配置时无法识别。结果只是估算，仅供参考。</p>`,
} satisfies Book
