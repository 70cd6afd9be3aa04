import { space } from '../../../model/books/space'
import type { Book } from '../../book'
import { ownedKind } from '../../ownedKind'
import { demo } from './demo'
import goods from './goods'
import goodsLog from './goodsLog'

export default {
  kinds: [goods, goodsLog, ownedKind(space)],
  demo,
  manual: `<p>家里有什么、放在哪、还剩多少、什么时候过期，都记在这里。</p>
<ol><li>点右下角的加号添加物品；填了生产日期和保质期，到期日期会自动算好。</li><li>点卡片上的数量可以加减库存，长按卡片可以入库、出库、归档或删除。</li><li>左右滑动切换空间；“临期”里是 30 天内到期的物品。</li></ol>
<p>左上角的菜单里可以管理空间和标签，查看出入库总账和已归档的物品。物品标签与资产管理的实物分类是同一份。</p>`,
} satisfies Book
