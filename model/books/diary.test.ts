import { expect, test } from 'vitest'
import { firstPicture, withoutPictures } from './diary'

test.each([
  ['<p>甲<IMG alt="a>b" data-src="x" src=\'a.png\'><img src="b.png"></p>', 'a.png', '<p>甲</p>'],
  ['<p title="<img src=\'x.png\'>">甲</p>', '', '<p title="<img src=\'x.png\'>">甲</p>'],
  ['<img alt=" src=\'x.png\'"><table><tr></tr></table>1 < 2', '', '<tr></tr>1 < 2'],
  ['<video src="a.mp4"></video><AUDIO src="b.mp3"></AUDIO>', '', '<p>[视频]</p><p>[音频]</p>'],
])('%s shows the picture %j and the text %j', (html, picture, text) => {
  expect([firstPicture(html), withoutPictures(html)]).toEqual([picture, text])
})
