import { recordKind, text, wordless } from './fields'

/**
 * A category of the user's own. `category` tells which record book's list it belongs to ("801" classes
 * of score tasks, "bookshelf" shelves …).
 */
export const type = recordKind('type', {
  name: text(20, '分类名称'),
  category: text(40, '分类编码'),
  remark: text(500, '备注'),
  icon: wordless(text(300, '图标')),
  background: text(2000, '颜色'),
})
