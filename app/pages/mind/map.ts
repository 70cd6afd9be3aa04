export interface MindNode {
  id: number
  text: string
  /** The box's top left corner: the root's on the map, any other's from the top right corner of its parent's. */
  x: number
  y: number
  children: MindNode[]
}

export const newMap = (): MindNode => ({ id: 0, text: '中心主题', x: 0, y: 0, children: [] })

export function addNode({ children }: MindNode, id: number): MindNode {
  children.push({ id, text: `新节点${children.length + 1}`, x: 200, y: children.length * 70, children: [] })
  return children.at(-1)!
}

/** Takes a node out with all that hangs on it. Answers whether it stood below `parent`. */
export function deleteNode(parent: MindNode, id: number): boolean {
  const place = parent.children.findIndex((child) => child.id === id)
  if (place >= 0) parent.children.splice(place, 1)
  return place >= 0 || parent.children.some((child) => deleteNode(child, id))
}
