import type { Kinds } from '@model/kinds'

export type Link = Kinds['link']

/** A link goes by its description, else by its name. */
export const titleOf = (link: Link) => link.remark || link.info || '未命名'
