export interface MindNode {
  id: number
  text: string
  /**
   * The top left corner of the box. For the root this is its position on the map, and for all others it is relative to the top
   * right corner of the parent.
   */
  x: number
  y: number
  children: MindNode[]
}

export const newMap = (): MindNode => ({ id: 0, text: '中心主题', x: 0, y: 0, children: [] })

export function addNode({ children }: MindNode, id: number): MindNode {
  children.push({ id, text: `新节点${children.length + 1}`, x: 200, y: children.length * 70, children: [] })
  return children.at(-1)!
}

/** Removes a node with everything below it. Returns whether it was below `parent`. */
export function deleteNode(parent: MindNode, id: number): boolean {
  const place = parent.children.findIndex((child) => child.id === id)
  if (place >= 0) parent.children.splice(place, 1)
  return place >= 0 || parent.children.some((child) => deleteNode(child, id))
}
