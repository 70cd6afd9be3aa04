import type { Book } from '../../book'
import address from './address'
import { demo } from './demo'

export default {
  kinds: [address],
  demo,
  manual: `<p>记下以后还想去的地方，需要时一点就能导航。</p>
<ol><li>点加号，再点“请选择地址”：使用当前位置，或者填写坐标；服务器配置了地图时，也可以拖动地图来选。</li><li>写好名称和附加信息后直接返回，地址会自动保存。</li><li>点“导航”，用手机自带的地图打开。</li></ol>`,
} satisfies Book
