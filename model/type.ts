import { recordKind, text, wordless } from './fields'

/**
 * A category that the user has made. `category` says which list it belongs to, such as "801" for the tasks of the score book or
 * "bookshelf" for shelves.
 */
export const type = recordKind('type', {
  name: text(20, '分类名称'),
  category: text(40, '分类编码'),
  remark: text(500, '备注'),
  icon: wordless(text(300, '图标')),
  background: text(2000, '颜色'),
})
