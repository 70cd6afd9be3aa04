import { memoType, memoVersion } from '../../../model/books/memo'
import type { Book } from '../../book'
import { ownedKind } from '../../ownedKind'
import { sql } from '../../store'
import { demo } from './demo'
import memo from './memo'

export default {
  // A memo keeps the id of its deleted category, which has no name any more.
  kinds: [memo, ownedKind(memoType, { sorted: true }), ownedKind(memoVersion)],
  migrations: {
    'memoVersion.memoId': (store) => void store.run(sql`DELETE FROM "memoVersion" WHERE "memoId" NOT IN (SELECT "id" FROM "memo")`),
  },
  demo,
  manual: `<p>随手记，自动保存。每次修改都会留下历史版本，随时可以找回。</p>
<ol><li>点右下角的加号新建，写好就可以离开。</li><li>用分类整理备忘，长按卡片可以编辑或删除。</li><li>在编辑页右上角打开历史，选一个版本恢复。</li></ol>`,
} satisfies Book
