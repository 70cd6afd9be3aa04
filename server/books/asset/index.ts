import type { Book } from '../../book'
import { sql } from '../../store'
import assets from './assets'
import bankAssets from './bankAssets'
import bankAssetsDetail from './bankAssetsDetail'
import { demo } from './demo'

export default {
  kinds: [assets, bankAssets, bankAssetsDetail],
  migrations: {
    // Goods that are out of use but have no last day get the day of their last change.
    'assets.endTime': (store) =>
      store.run(sql`UPDATE "assets" SET "endTime" = substr("updateTime", 1, 10) WHERE "status" <> 0 AND "endTime" = ''`),
  },
  demo,
  manual: `<p>实物记录你买过的东西，看看它们每天或每次花了多少钱；虚拟记录你的账户，现金和理财都算在内。</p>
<ol><li>点右下角的加号添加，上方可以切换实物和虚拟。</li><li>长按一项可以编辑或删除，点“排序”可以调整顺序。</li><li>账户卡片右上角的“理财”里记定期和基金，到期后可以一键转入余额。</li></ol>
<p>记账时可以选择付款账户，账单会列在账户详情里，余额由你自己调整。</p>`,
} satisfies Book
