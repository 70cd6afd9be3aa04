import type { Book } from '../../book'
import bill from './bill'
import billBook from './billBook'
import billType from './billType'
import { demo } from './demo'

export default {
  kinds: [bill, billBook, billType],
  demo,
  manual: `<p>一笔一笔记下收支，按天、按月、按分类看清楚钱去了哪里。</p>
<ol><li>第一次使用先添加分类，一个分类下还可以有子分类。</li><li>点右下角的加号，选分类、输入金额，可以直接做加减。</li><li>点账单查看、修改或删除；点右上角的图表看统计。</li></ol>
<p>点标题可以管理多个账本、设置每月预算，并把账本导出为表格。</p>`,
} satisfies Book
