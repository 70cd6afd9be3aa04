/*
 * The user manual, one text a record book; a book is listed in it as soon as its text stands here. Plain
 * HTML: short paragraphs, an ordered list for what is done step by step.
 */
export const manuals: Record<string, string> = {
  网址: `<p>把以后还想打开的网址记在这里，写一句说明，就不会忘记它是做什么用的。</p>
<ol><li>点右上角的加号，粘贴网址，协议头可以不写。</li><li>点卡片可以修改，点“访问”直接打开，点“复制”把网址放进剪贴板。</li><li>长按卡片可以置顶或删除。</li></ol>
<p>详细描述会加密保存，适合写下登录提示。</p>`,
  资产管理: `<p>实物记录您买过的东西，看看它们每天或每次花了多少钱；虚拟记录您的账户，现金和理财都算在内。</p>
<ol><li>点右下角的加号添加，上方可以切换实物和虚拟。</li><li>长按一项可以编辑或删除，点“排序”可以调整顺序。</li><li>账户卡片右上角的“理财”里记定期和基金，到期后可以一键转入余额。</li></ol>
<p>记账时可以选择付款账户，账单会列在账户详情里，余额由您自己调整。</p>`,
}
