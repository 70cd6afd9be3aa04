import { belongsTo, flag, recordKind, text, wordless } from '../../fields'

/** A category of bills: one of the first level, or a child of one. Its `type` runs the other way than a bill's. */
export const billType = recordKind('billType', {
  name: text(20, '分类名称'),
  color: text(20, '颜色'),
  /** The path of its picture. */
  remark: wordless(text(300, '图标')),
  /** 1 expense, 0 income. */
  type: flag('分类类型', ['收入', '支出']),
  parentId: belongsTo('billType', '上级分类'),
})

/** A category as it is listed; its children may come in it, beside it, or both. */
export interface BillType {
  id: number | string
  name: string
  remark: string
  color?: string
  type: number | string
  parentId?: number | string | null
  children?: BillType[]
}
/** A category with its children; `parentName` stands on the children that have a parent. */
export interface BillTypeNode extends BillType {
  children: BillTypeNode[]
  parentName?: string
}

export const isRootType = ({ parentId }: Pick<BillType, 'parentId'>) => !parentId || String(parentId) === '0'
const isSame = (a: unknown, b: unknown) => String(a) === String(b)

function nodeOf(record: BillType, beside: readonly BillType[] = []): BillTypeNode {
  const inside = record.children ?? []
  const others = beside.filter(({ id }) => !inside.some((child) => isSame(child.id, id)))
  return { ...record, children: [...inside, ...others].map((child) => ({ ...child, children: [], parentName: record.name })) }
}

/**
 * The categories of one code (1 expense, 0 income) as a tree, in the order in which they came. Children
 * without a parent here follow at the top, by their parent's id.
 */
export function buildTree(records: readonly BillType[], code: 0 | 1): BillTypeNode[] {
  const ofCode = records.filter(({ type }) => Number(type) === code)
  const roots = ofCode.filter(isRootType)
  const rest = ofCode.filter((record) => !isRootType(record))
  const childrenOf = (root: BillType) => rest.filter(({ parentId }) => isSame(parentId, root.id))
  const orphans = rest.filter(({ parentId }) => !roots.some(({ id }) => isSame(id, parentId)))
  orphans.sort((a, b) => Number(a.parentId) - Number(b.parentId))
  return [...roots.map((root) => nodeOf(root, childrenOf(root))), ...orphans.map((orphan) => nodeOf(orphan))]
}

/** All categories of a tree, the children too. */
export const getTreeCount = (tree: readonly BillTypeNode[]) => tree.reduce((count, { children }) => count + 1 + children.length, 0)

/** What a bill is filed under: a category of the first level, and one of its children or none. */
export interface TypeChoice {
  itemId: number | null
  subItemId: number | null
}

/** The choice as it stands in the tree: a child alone gets its parent. Undefined when the tree lacks it. */
export function findChoice(tree: readonly BillTypeNode[], { itemId, subItemId }: TypeChoice): TypeChoice | undefined {
  for (const root of tree) {
    const child = root.children.find(({ id }) => isSame(id, subItemId ?? itemId))
    if (child) return { itemId: Number(root.id), subItemId: Number(child.id) }
    if (isSame(root.id, itemId)) return { itemId: Number(root.id), subItemId: null }
  }
}
