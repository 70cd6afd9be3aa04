import { expect, test } from 'vitest'
import { htmlToText, lineText, preview, searchText } from './plainText'

test.each([
  ['<p>第一段</p><p>第二段</p>', '第一段\n第二段'],
  ['<p>甲</p><p><br></p><p><br></p><p><br></p><p>乙</p>', '甲\n\n乙'],
  ['<ul><li><p>买&nbsp;菜</p></li></ul>a &lt;b&gt; &amp;lt;', '买 菜\n\na <b> &lt;'],
  ['<p><img src="a.png"></p>', ''],
])('%s is copied as %j', (html, text) => expect(htmlToText(html)).toBe(text))

test.each([
  ['<p>Hello <b>wor</b>ld</p><ul><li><p>甲</p></li><li><p>乙&amp;丙</p></li></ul>', 'Hello world 甲 乙&丙', 'helloworld甲乙&丙'],
  ['一<br>二<img src="a.png">三', '一 二 三', '一二三'],
  ['null', '', ''],
  [null, '', ''],
])('%s is listed as %j and searched as %j', (html, line, searched) => {
  expect([lineText(html), searchText(lineText(html))]).toEqual([line, searched])
})

test('a preview has 50 characters', () => {
  const text = '字'.repeat(50)
  expect([preview(`<p>${text}</p>`), preview(`<p>${text}多</p>`)]).toEqual([text, `${text}...`])
  expect([preview(''), preview('<img src="a.png">'), preview('<p>甲</p> <p>乙&nbsp; 丙</p>')]).toEqual(['暂无内容', '', '甲 乙 丙'])
})
