import type { Book } from '../../book'
import { demo } from './demo'
import diary from './diary'
import { diaryTemplates } from './templates'

export default {
  kinds: [diary],
  seed: ({ store }) => diary.seed(store, diaryTemplates),
  demo,
  manual: `<p>写下今天。文字会随写随存在手机上，离开时保存到服务器，断网也不会丢。</p>
<ol><li>点右下角的加号开始写，可以加图片、清单和颜色。</li><li>点顶部的日期查看某一天，右上角的菜单里有日历、历史和导出。</li><li>在详情里左右翻看前后的日记。</li></ol>`,
} satisfies Book
