import type { Book } from '../../book'
import { demo } from './demo'
import memo from './memo'
import memoType from './memoType'
import memoVersion, { removeHistories } from './memoVersion'

export default {
  tile: '备忘录',
  kinds: [memo, memoType, memoVersion],
  seed: ({ store }) => void removeHistories(store),
  demo,
  manual: `<p>随手记，自动保存。每次修改都会留下历史版本，随时可以找回。</p>
<ol><li>点右下角的加号新建，写好就可以离开。</li><li>用分类整理备忘，长按卡片可以编辑或删除。</li><li>在编辑页右上角打开历史，选一个版本恢复。</li></ol>`,
} satisfies Book
