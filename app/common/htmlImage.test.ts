import { expect, test } from 'vitest'
import { handleHtmlImage } from './htmlImage'

test.each([
  [
    '<img src="a.png" style="width: 300px; HEIGHT: 200px" class="editor--image">',
    true,
    '<img style="width:300px;height:auto;max-width:100%" src="a.png" class="image">',
  ],
  ['<IMG src="b.png">', false, '<img style="max-width:100%;height:auto" src="b.png">'],
  ['<img style=\'max-width:300px\' style="color:;:red;max-width: 9px">', false, '<img style="max-width:100%;height:auto">'],
  ['<img data-style="x:y" class="editor--a">', false, '<img style="max-width:100%;height:auto" data-style="x:y" class="editor--a">'],
  // A double quote inside would end the attribute and allow another one.
  [`<img style='font-family:"x" onerror="alert(1)'>`, false, `<img style="font-family:'x' onerror='alert(1);max-width:100%;height:auto">`],
  ['<p style="height:1px">a &lt;img</p><image src="x">', false, '<p style="height:1px">a &lt;img</p><image src="x">'],
  [undefined, false, ''],
  ['', true, ''],
])('%j', (html, strip, fixed) => expect(handleHtmlImage(html, strip)).toBe(fixed))
