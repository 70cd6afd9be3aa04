import { choice, day, listed, money, ranged, recordKind, required, text, whole, wordless } from '../fields'

/** A piece of clothing. Each attribute is the id of a row in one of the user's own lists. 0 means none. */
export const clothes = recordKind('clothes', {
  name: text(10, '名称'),
  img: wordless(text(300, '照片')),
  type: choice('type', '分类'),
  color: choice('type', '颜色'),
  brand: choice('type', '品牌'),
  fabric: choice('type', '面料'),
  size: choice('type', '尺码'),
  tag: choice('type', '标签'),
  location: choice('type', '存放位置'),
  season: choice('type', '季节'),
  price: ranged(money('价格'), 0),
  num: ranged(whole('数量', 1), 0),
  buyTime: day('购买时间'),
  remark: text(200, '备注'),
})

/** An outfit. `imgs` is a single picture of all its pieces. */
export const clothesMatch = recordKind(
  'clothesMatch',
  {
    name: text(10, '名称'),
    type: choice('type', '分类'),
    tag: choice('type', '标签'),
    imgs: wordless(text(300, '图片')),
    clothesIds: wordless(text(2000, '单品')),
    num: ranged(whole('数量'), 0),
    remark: text(200, '备注'),
  },
  { together: [['imgs', 'clothesIds']] },
)

/** What the user wore on a day. The paths of the pictures are joined by commas, in the order in which they were added. */
export const clothesRecord = recordKind('clothesRecord', { time: required(day()), imgs: listed(text(20_000, '图片')) })

export const CLOTHES_ATTRIBUTES = [
  { field: 'type', category: 'wardclass', label: '分类', title: '分类' },
  { field: 'color', category: 'wardcolor', label: '颜色', title: '颜色' },
  { field: 'season', category: 'wardjijie', label: '季节', title: '季节' },
  { field: 'location', category: 'wardweizhi', label: '存放位置', title: '位置' },
  { field: 'brand', category: 'wardpinpai', label: '品牌', title: '品牌' },
  { field: 'fabric', category: 'wardmianliao', label: '面料', title: '面料' },
  { field: 'size', category: 'wardchima', label: '尺码', title: '尺码' },
  { field: 'tag', category: 'wardbiaoqian', label: '标签', title: '标签' },
] as const

/** The user types a remark as plain text. Only simple formatting tags count as HTML, and any other "<" stays visible. */
export const remarkHtml = (remark: string) =>
  remark
    .replaceAll('&', '&amp;')
    .replace(/<(?!\/?(b|i|u|s|em|strong|p|br|ul|ol|li) ?\/?>)/gi, '&lt;')
    .replaceAll('\n', '<br>')

declare module '../kinds' {
  interface Requests {
    listClothesRecord: ListRequest<'clothesRecord'> & { queryTime?: string }
  }
}
