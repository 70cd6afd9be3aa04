import { expect, test } from 'vitest'
import { isHarmless } from './harmless'

test('texts from the editor need no cleaning, and all others do', () => {
  const plain = [
    '早安 &lt;script&gt; 1 &gt; 0',
    '<p style="line-height: 1.5; font-size: 15px">早安</p><p><br></p>',
    '<ul data-list="check"><li data-checked="true"><p>晒<strong><span style="font-size: 17px">被子</span></strong></p></li></ul>',
  ]
  const others = [
    '<script>run()</script>',
    '<img src="x" onerror="run()">',
    '<p onclick="run()">早安</p>',
    '<p style="font-size: 15px" onclick="run()">早安</p>',
    '<p style="position: fixed">早安</p>',
    '<p style="font-size: 15px; background: url(//example.com)">早安</p>',
    '<p style="font-size: -1px">早安</p>',
    '<p class="mask">早安</p>',
    '<p/onclick=run()>早安</p>',
    '<span style="color: #d33">早安</span>',
    '<P>早安</P><!--',
    '早安 <',
  ]
  expect([plain.filter((html) => !isHarmless(html)), others.filter(isHarmless)]).toEqual([[], []])
})
