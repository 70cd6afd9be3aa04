import type { Book } from '../../book'
import bank from './bank'
import { demo } from './demo'

export default {
  kinds: [bank],
  demo,
  manual: `<p>把银行卡的卡号和开户行记在这里，填表、收款时不用再翻钱包。</p>
<ol><li>点加号，输入卡号，再选一个卡片颜色。</li><li>点卡片可以修改，也可以查看支付密码。</li><li>点卡片右下角的按钮，可以复制卡号、置顶或删除。</li></ol>
<p>卡号和支付密码会加密保存。</p>`,
} satisfies Book
