import type { Book } from '../../book'
import account from './account'
import { demo } from './demo'

export default {
  kinds: [account],
  demo,
  manual: `<p>把各处的账号和密码记在一起，用的时候一点就能复制。</p>
<ol><li>点加号，填写账号和密码，可以选一个分类、配一张图片。</li><li>列表里的密码默认隐藏，点小眼睛查看，点右边的按钮复制。</li><li>搜索会查找名称、账号和备注；点“更多”可以置顶或删除。</li></ol>
<p>密码会加密保存，名称、账号和备注不加密。</p>`,
} satisfies Book
