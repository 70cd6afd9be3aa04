import { expect, test } from 'vitest'
import { htmlToText, preview, searchText } from './plainText'

test.each([
  ['<p>第一段</p><p>第二段</p>', '第一段\n第二段'],
  ['<p>甲</p><p><br></p><p><br></p><p><br></p><p>乙</p>', '甲\n\n乙'],
  ['<ul><li><p>买&nbsp;菜</p></li></ul>a &lt;b&gt; &amp;lt;', '买 菜\n\na <b> &lt;'],
  ['<p><img src="a.png"></p>', ''],
])('%s is copied as %j', (html, text) => expect(htmlToText(html)).toBe(text))

test.each([
  ['<p>Hello <b>wor ld</b></p><table><tr><td>甲</td></tr></table>', 'Helloworld甲'],
  ['null', ''],
  [null, ''],
])('%s is searched as %j', (html, text) => expect(searchText(html)).toBe(text))

test('a preview holds 50 characters', () => {
  const text = '字'.repeat(50)
  expect([preview(`<p>${text}</p>`), preview(`<p>${text}多</p>`)]).toEqual([text, `${text}...`])
  expect([preview(''), preview('<img src="a.png">'), preview('<p>甲</p> <p>乙&nbsp; 丙</p>')]).toEqual(['暂无内容', '', '甲 乙 丙'])
})
