/** The first notice, which every user gets. */
export const welcome = {
  title: '欢迎使用 Tessaly',
  info: `<p>欢迎来到 Tessaly，一个安静地记录生活的地方。</p>
<p>首页的每个方块都是一本记录。右上角的齿轮可以调整它们的顺序，把暂时用不到的收起来。</p>
<p>有任何想法，请在「我的 - 我要发言」中告诉我们。</p>`,
}
