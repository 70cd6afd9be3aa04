import type { Id } from '@model/kinds'
import type { Address } from '@/pages'
import { router } from '@/shell/router'
import { $api } from '@/utils/api'
import type { Envelope } from '@/utils/requset'

/** What lists, searches and choices need to know of a piece or an outfit. */
export interface Item {
  id: number
  name: string
  type?: number
  img?: string
  imgs?: string
  season?: number
  price?: number | null
}

export const pictureOf = (item: Item) => item.img ?? item.imgs ?? ''

/** The differences between pieces and outfits, which share the same screens: their texts and operations. */
export interface Collection {
  noun: string
  unit: string
  /** Such as in "衣服名称". */
  thing: string
  /** Where they are stored, such as in "从衣橱中移除". */
  home: string
  category: string
  drawing: 't-shirt' | 'dress'
  list: (filter: { type?: number; name?: string }) => Promise<Envelope<Item[]>>
  remove: (id: Id) => Promise<Envelope<unknown>>
  open: (item: Item) => unknown
  editor: Address
}

export const edit = (of: Collection, item: Item) => router.open(of.editor, { item })

export const pieces: Collection = {
  noun: '单品',
  unit: '件',
  thing: '衣服',
  home: '衣橱',
  category: 'wardclass',
  drawing: 't-shirt',
  list: (filter) => $api.listClothes(filter),
  remove: (id) => $api.deleteClothes({}, id),
  open: (item) => router.open('/pages/wardrobe/wardrobeDetail', { item }),
  editor: '/pages/wardrobe/addWardrobeList',
}

export const outfits: Collection = {
  noun: '搭配',
  unit: '套',
  thing: '搭配',
  home: '搭配库',
  category: 'matchclass',
  drawing: 'dress',
  list: (filter) => $api.listClothesMatch(filter),
  remove: (id) => $api.deleteClothesMatch({}, id),
  open: (item) => router.open('/pages/wardrobe/matchDetail', { item }),
  editor: '/pages/wardrobe/addMatchList',
}
