import { flag, longText, money, recordKind, text } from '@model/fields'
import { expect, test } from 'vitest'
import { clashWords } from './clashWords'

const shift = recordKind('shift', {
  name: text(20, '名称'),
  price: money('单价'),
  remark: longText('备注'),
  images: text(200, '图片'),
  isTop: flag('置顶'),
})
const long = '一二三四五六七八九十'.repeat(4)

test.each([
  ['name', '早班', '晚班', '名称：这里“早班”，那边“晚班”'],
  ['price', '30', null, '单价：这里“30”，那边空'],
  ['remark', long, `${long}。`, '备注：这里“…九十一二三四五六七八九十”，那边“…九十一二三四五六七八九十。”'],
  ['images', '/files/a.jpg', '/files/b.jpg', '图片也在那边改过'],
])('a question about %s says what the user reads of both values', (name, here, there, words) => {
  expect(clashWords(shift, { names: [name], here: { [name]: here }, there: { [name]: there } })).toBe(words)
})
