import { expect, test } from 'vitest'
import { newItem, remarkHtml } from './wardrobe'

test.each([
  [400, 200, 100, 50],
  [20, 40, 50, 100],
])('a picture of %i by %i enters the canvas as %i by %i', (width, height, w, h) => {
  expect(newItem('a.png', { width, height }, 0)).toMatchObject({ w, h })
})

test.each([
  ['<b>手洗</b>\n阴干', '<b>手洗</b><br>阴干'],
  ['水温<30 & a<b 或 c>d', '水温&lt;30 &amp; a&lt;b 或 c>d'],
  ['<img src=x onerror=alert(1)>', '&lt;img src=x onerror=alert(1)>'],
])('the remark %j', (typed, html) => expect(remarkHtml(typed)).toBe(html))
