import { flag, record, ref, text } from './fields'

/** A category of bills: one of the first level, or a child of one. Its `type` runs the other way than a bill's. */
export const billType = record('billType', {
  name: text(20, '分类名称'),
  color: text(20, '颜色'),
  /** The path of its picture. */
  remark: text(300, '图标'),
  /** 1 expense, 0 income. */
  type: flag('分类类型'),
  parentId: ref('billType', '上级分类'),
})
