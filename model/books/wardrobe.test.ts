import { expect, test } from 'vitest'
import { remarkHtml } from './wardrobe'

test.each([
  ['<b>手洗</b>\n阴干', '<b>手洗</b><br>阴干'],
  ['水温<30 & a<b 或 c>d', '水温&lt;30 &amp; a&lt;b 或 c>d'],
  ['<img src=x onerror=alert(1)>', '&lt;img src=x onerror=alert(1)>'],
])('the remark %j', (typed, html) => expect(remarkHtml(typed)).toBe(html))
