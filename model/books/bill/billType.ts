import { belongsTo, flag, recordKind, text, wordless } from '../../fields'

/** A category of bills, or a subcategory of one. The codes of its `type` are the reverse of a bill's. */
export const billType = recordKind('billType', {
  name: text(20, '分类名称'),
  color: text(20, '颜色'),
  /** The path of its picture. */
  remark: wordless(text(300, '图标')),
  /** 1 is an expense, 0 an income. */
  type: flag('分类类型', ['收入', '支出']),
  parentId: belongsTo('billType', '上级分类'),
})

/** A category as lists return it. Its children may be in `children`, in the list itself, or both. */
export interface BillType {
  id: number | string
  name: string
  remark: string
  color?: string
  type: number | string
  parentId?: number | string | null
  children?: BillType[]
}
/** A category with its children. `parentName` is only there for children. */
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
 * The categories of one type (1 expense, 0 income) as a tree, in their original order. Children whose parent is missing come at
 * the top level, sorted by their parent's id.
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

/** The number of categories in the tree, including the children. */
export const getTreeCount = (tree: readonly BillTypeNode[]) => tree.reduce((count, { children }) => count + 1 + children.length, 0)

/** The category of a bill, and its subcategory if it has one. */
export interface TypeChoice {
  itemId: number | null
  subItemId: number | null
}

/** Finds the choice in the tree. If only a subcategory is given, its parent is added. Undefined if the tree doesn't have it. */
export function findChoice(tree: readonly BillTypeNode[], { itemId, subItemId }: TypeChoice): TypeChoice | undefined {
  for (const root of tree) {
    const child = root.children.find(({ id }) => isSame(id, subItemId ?? itemId))
    if (child) return { itemId: Number(root.id), subItemId: Number(child.id) }
    if (isSame(root.id, itemId)) return { itemId: Number(root.id), subItemId: null }
  }
}
