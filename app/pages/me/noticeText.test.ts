import { expect, test } from 'vitest'
import { getFirstImageUrl, getRich } from './noticeText'

test.each([
  ['<p>新 版 本</p>', '新版本', ''],
  ['<p>a | b | \nc</p><img\nsrc="x.png">', 'a|b\nc', ''],
  [`<IMG alt='' src='/profile/a.png'>`, '', '/profile/a.png'],
  ['1 < 2<br>3', '13', ''],
  [null, '', ''],
])('%j', (html, digest, picture) => {
  expect(getRich(html)).toBe(digest)
  expect(getFirstImageUrl(html)).toBe(picture)
})
