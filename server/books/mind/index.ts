import { agreementManager } from '../../../model/books/mind'
import type { Book } from '../../book'
import { ownedKind } from '../../ownedKind'

export default {
  kinds: [ownedKind(agreementManager, { handlers: { getList: (call, kind) => kind.rows(call) } })],
  demo: async ({ call }) => void (await call('listAgreement', {})),
  manual: `<p>思维导图是一张草稿纸，用来随手理清思路。<strong>导图不会保存</strong>，离开后就没有了，想留下请先截图。列表里的卡片只是示例。</p>
<ol><li>点右下角的加号，打开一张新的导图。</li><li>点一个节点选中它并修改文字；“添加节点”给它加一个分支，“删除节点”连同分支一起删除。</li><li>拖动节点调整位置，拖动空白处移动画布；双指或“放大”“缩小”可以缩放，“重置视图”回到起点。</li></ol>`,
} satisfies Book
