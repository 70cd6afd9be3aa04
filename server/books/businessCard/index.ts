import type { Book } from '../../book'
import card from './card'
import { demo } from './demo'

export default {
  kinds: [card],
  demo,
  manual: `<p>把手机通讯录里的姓名和号码备份到云端，换手机时再恢复回来。云端已有的联系人不会重复，也不会被删除。</p>
<ol><li>点“备份到云端”。浏览器不能直接读取通讯录：请在弹出的列表里选择联系人，或选择从通讯录导出的 vCard（.vcf）文件。</li><li>点“从云端恢复”，同样先读取现在的通讯录；缺少的联系人会放进一个 vCard 文件，打开它就能导入手机。</li><li>在“云端联系人”里长按可以编辑、复制、置顶或删除，点“批量”可以一次删除多个。</li></ol>`,
} satisfies Book
