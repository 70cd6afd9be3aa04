/*
 * Drives the memo screens in a browser page with taps and typing, and compares what they show with
 * what the server has stored. A test signs in through `journey` and gets a page and a token. Calls
 * made with that token prepare memos or change them outside the page, and `memosOf` reads them
 * back. Saving runs on its own while the test goes on, so stored content is often polled for
 * instead of read once. The later tests cover foreign markup, one memo open on two phones, and
 * ticking boxes in the reader.
 */
import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button } from './reading'
import { UNTIL_TOLD } from './slowNetwork'
import { leaveApp } from './touch'

const journey = useJourney()

/**
 * Lookups go through one screen instead of the whole page, so an equal label elsewhere can't
 * match. A locator is resolved anew at each use, so it can be made before its screen is open.
 */
const list = (page: Page) => screen(page, 'memo/listMemo')
const editor = (page: Page) => screen(page, 'memo/addMemo')
const body = (page: Page) => editor(page).getByRole('textbox', { name: '正文' })
/**
 * Without `exact` a name matches as a part of longer names and in any case, so a single character
 * such as '红' could hit several buttons.
 */
const tool = (page: Page, name: string) => editor(page).getByRole('button', { name, exact: true })
/**
 * This asks the server, not the screen. The cast names the fields that the tests use and checks
 * nothing at run time. `plain` is the text without its markup, so it can be compared with typed
 * words.
 */
const memosOf = async (token: string) =>
  (await journey.call('listMemo', {}, { token })).data as { id: number; title: string; plain: string; content: string; typeId: number }[]

/**
 * The keys go to whatever has the focus, so the tap has to come first. The caret lands where the
 * tap hits, and callers count on that being behind the short text already there: '浇花' becomes
 * '浇花两次'.
 */
async function write(page: Page, text: string) {
  await body(page).tap()
  await page.keyboard.type(text)
}

test('a memo is written, found, moved to a category, restored from its history and deleted', async () => {
  const { page, token } = await journey.signedIn()
  await page.goto('/pages/memo/listMemo')
  // This text marks the empty list: it is awaited before the first memo exists and again after the
  // last one is deleted.
  await list(page).getByText('珍惜本心').waitFor()
  await list(page).getByRole('button', { name: '管理分类' }).tap()
  await page.getByRole('button', { name: '添加分类' }).first().tap()
  await page.getByLabel('分类名称').fill('家里')
  await page.getByRole('radio', { name: '灰红' }).tap()
  await page.getByRole('button', { name: '保存分类' }).tap()
  await screen(page, 'memo/listMemoClassList').getByText('家里').waitFor()
  await page.goBack()
  await list(page).getByRole('tab', { name: '家里' }).tap()

  // The text is saved without a button. Its category is the one of the list.
  await list(page).getByRole('button', { name: '写备忘录' }).first().tap()
  await editor(page).getByLabel('标题').fill('采购Ab')
  await write(page, '牛奶')
  await editor(page).getByText('自动保存成功').waitFor()
  // Title and text are joined to compare both at once. The single entry also shows that saving
  // during typing hasn't created a second memo.
  await expect.poll(async () => (await memosOf(token)).map(({ title, plain }) => title + plain)).toEqual(['采购Ab牛奶'])
  // There is no new tap here, so saving must have left the focus and the caret in the text.
  await page.keyboard.type('和面包')
  await tool(page, '完成').tap()
  await list(page).getByText('牛奶和面包').waitFor()
  const [memo] = await memosOf(token)
  // The id of the new category isn't known beforehand, so being positive is enough here. The exact
  // value is compared again after the restore.
  expect(memo!.typeId).toBeGreaterThan(0)

  // The search ignores case and the space at the end, while the mark shows the title's own
  // spelling: '购aB ' finds '购Ab' in '采购Ab'.
  await list(page).getByPlaceholder('搜索备忘录内容...').fill('购aB ')
  await list(page).getByText('搜索结果 · 1条 · 1类').waitFor()
  expect(await list(page).locator('mark').textContent()).toBe('购Ab')
  await list(page).getByPlaceholder('搜索备忘录内容...').fill('没有')
  // The search for '没有' must be cleared, because the steps below need the memo in the list again.
  await list(page).getByRole('button', { name: '清除搜索' }).tap()

  // The user restores an old version, which also appears in the open editor.
  await journey.call('updateMemo', { id: memo!.id, title: '采购', content: '<p>改过了</p>' }, { token })
  await list(page).getByRole('button', { name: '更多', exact: true }).tap()
  await page.getByRole('button', { name: '编辑' }).tap()
  // The direct call replaced the text while the list was open. The editor has to show what is
  // stored now, not what was typed earlier.
  await expect.poll(() => body(page).innerText()).toBe('改过了')
  await editor(page).getByRole('button', { name: '历史记录' }).tap()
  const history = screen(page, 'memo/template')
  await history.getByText('牛奶和面包').tap()
  await page.getByRole('button', { name: '恢复此版本' }).tap()
  await page.getByText('恢复成功').waitFor()
  await expect.poll(() => body(page).innerText()).toBe('牛奶和面包')
  await tool(page, '返回').tap()
  // The restore brings back the title too, which the direct call had shortened to '采购'. That call
  // sent no category, and the memo has kept its own. Matching an array also compares its length,
  // so there is still just one memo.
  expect(await memosOf(token)).toMatchObject([{ title: '采购Ab', plain: '牛奶和面包', typeId: memo!.typeId }])

  await list(page).getByRole('button', { name: '更多', exact: true }).tap()
  await page.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await list(page).getByText('珍惜本心').waitFor()
  expect(await memosOf(token)).toEqual([])
})

test('a long title is cut at the edge of its card, and without a title the text is the button', async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateMemo', { content: '<p>没有标题</p>' }, { token })
  // Five characters repeated 20 times make a title of 100 characters without a space, far wider
  // than a phone.
  await journey.call('updateMemo', { title: '很长的标题'.repeat(20), content: '<p>正文</p>' }, { token })
  await page.goto('/pages/memo/listMemo')
  // The name of the button contains the current display mode. Finding it under the next name in
  // the following round therefore proves that the last tap has switched the mode.
  for (const shown of ['列表', '卡片', '紧凑']) {
    await list(page).getByText('正文').waitFor()
    await button(list(page), '没有标题').waitFor()
    // Content that sticks out sideways makes `scrollWidth` larger than `clientWidth`. A difference
    // of 0 means that the long title hasn't widened the list.
    expect(
      await list(page)
        .locator('main')
        .evaluate((main) => main.scrollWidth - main.clientWidth),
    ).toBe(0)
    await list(page)
      .getByRole('button', { name: `显示方式：${shown}` })
      .tap()
  }
})

test('a memo is read, changed and deleted on its own screen', async () => {
  const { page, token } = await journey.signedIn()
  // Both calls answer with the id of what they created: the first goes into the memo as its
  // category, the second into the address of the screen.
  const { data: typeId } = await journey.call('updateMemoType', { name: '家里', remark: '#E3AE4C' }, { token })
  const { data: id } = await journey.call('updateMemo', { content: '<p>浇花</p>', typeId }, { token })
  await page.goto(`/pages/memo/memoDetail?id=${id}`)
  const detail = screen(page, 'memo/memoDetail')
  await detail.getByText('无标题备忘录').waitFor()
  // The category's colour was passed as `remark`. In decimal, E3, AE and 4C are 227, 174 and 76,
  // and the label uses that colour at 18% opacity as its background.
  expect(await detail.getByText('家里').evaluate((tag) => getComputedStyle(tag).backgroundColor)).toBe('rgba(227, 174, 76, 0.18)')

  await detail.getByRole('button', { name: '编辑' }).tap()
  await body(page).getByText('浇花').waitFor()
  await write(page, '两次')
  await tool(page, '返回').tap()
  await detail.getByText('浇花两次').waitFor()

  await detail.getByRole('button', { name: '删除' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('类别').waitFor()
  expect(await memosOf(token)).toEqual([])
  // Without an id in the address there is nothing to load, and the screen has to say so instead of
  // staying blank.
  await page.goto('/pages/memo/memoDetail')
  await page.getByText('备忘录不存在').waitFor()
})

describe('the editor', () => {
  test('works with an input method, check lists, colours and pictures, and can undo', async () => {
    const { page, token } = await journey.signedIn()
    await page.goto('/pages/memo/addMemo')
    await body(page).tap()
    await tool(page, '文字').tap()
    await tool(page, '标题').tap()
    await page.keyboard.type('计划')
    await page.keyboard.press('Enter')
    // Playwright's keyboard can't compose text, so the browser's debugging protocol does it. Each
    // composition replaces the one before, from 'n' to 'nihao', and `insertText` puts '你好' in its
    // place. None of the Latin letters may remain in the stored memo.
    const keyboard = await page.context().newCDPSession(page)
    for (const text of ['n', 'ni', 'nihao'])
      await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
    await keyboard.send('Input.insertText', { text: '你好' })
    await page.keyboard.press('Enter')
    await tool(page, '待办').tap()
    await page.keyboard.type('买菜')
    await page.keyboard.press('Enter')
    await page.keyboard.type('做饭')
    const item = (await body(page).locator('li').first().boundingBox())!
    // The box is drawn to the left of the item, outside its bounding box, hence the negative
    // offset. The tap ticks '买菜' but must leave the caret behind '做饭', where the typing goes on.
    await page.touchscreen.tap(item.x - 14, item.y + 14)
    // The first Enter starts a new item, and the second one, in that empty item, ends the list.
    // The stored list therefore has two items, with a paragraph after it.
    await page.keyboard.press('Enter')
    await page.keyboard.press('Enter')
    await tool(page, '红').tap()
    await page.keyboard.type('红')
    await page.keyboard.type('错')
    // Redo must restore what undo took away. The text is then '红错' again, and Backspace leaves
    // '红', which is what gets stored.
    await tool(page, '撤销').tap()
    await tool(page, '重做').tap()
    await page.keyboard.press('Backspace')
    await tool(page, '插入').tap()
    // The wait starts before the tap and isn't awaited yet, or the event could pass before anyone
    // listens for it.
    const chooser = page.waitForEvent('filechooser')
    await tool(page, '相册').tap()
    const png = Buffer.from(
      'iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAMAAADD/I+4AAAAA1BMVEX/AAAZ4gk3AAAAC0lEQVQI12NgYAAAAAMAASDVlMcAAAAASUVORK5CYII=',
      'base64',
    )
    // Both files claim to be PNG pictures, but the second contains plain words. It has to be
    // refused for its content, and without losing the first one.
    await (
      await chooser
    ).setFiles([
      { name: 'a.png', mimeType: 'image/png', buffer: png },
      { name: 'b.txt', mimeType: 'image/png', buffer: Buffer.from('no picture') },
    ])
    await page.getByText('1张图片处理失败').waitFor()
    await tool(page, '完成').tap()
    await page.getByText('类别').waitFor()
    await expect.poll(async () => (await memosOf(token)).length).toBe(1)
    const [memo] = await memosOf(token)
    // The address of the uploaded picture isn't known beforehand, so it is cut out before the
    // comparison. The plain paragraph with '你好' shows that the heading's style ended with its
    // line.
    expect(memo!.content.replace(/src="[^"]*"/, 'src')).toBe(
      '<p><span style="font-size: 22px;"><strong>计划</strong></span></p><p>你好</p><ul data-list="check"><li data-checked="true"><p>买菜</p></li><li data-checked="false"><p>做饭</p></li></ul>' +
        '<p><span style="color: rgb(253, 49, 54);">红</span></p><img style="aspect-ratio:2 / 1;max-width:100%;height:auto" src width="100%" class="editor-img">',
    )
  })

  test("tapping into a long text doesn't scroll the page, and typing continues there", async () => {
    const { page, token } = await journey.signedIn()
    const content = Array.from({ length: 200 }, (_, i) => `<p>第${i}段</p>`).join('')
    const { data: id } = await journey.call('updateMemo', { content }, { token })
    await page.goto(`/pages/memo/addMemo?id=${id}`)
    const line = body(page).getByText('第60段')
    await line.evaluate((line) => line.scrollIntoView({ block: 'center' }))
    const before = await line.boundingBox()
    await line.tap()
    await tool(page, '完成').waitFor()
    // A scroll that must not happen gives nothing to wait for, so a late one gets a fixed time to
    // show itself. The boxes are measured from the edge of the window, so any scrolling would
    // change them.
    await page.waitForTimeout(300)
    expect(await line.boundingBox()).toEqual(before)
    await page.keyboard.type('之后')
    expect(await line.innerText()).toBe('第60段之后')
  })

  test('text from a web page keeps its structure, but not its colours and fonts', async () => {
    const { page, token } = await journey.signedIn()
    await page.goto('/pages/memo/addMemo')
    await body(page).tap()
    // The clipboard is filled by hand and sent as an event. Browsers insert nothing for an event
    // made by a script, so all that appears comes from the editor's own handling.
    await body(page).evaluate((text) => {
      const clipboardData = new DataTransfer()
      const html = `<meta charset="utf-8"><h1 style="color: red; font-family: Arial">标题</h1>
        <p style="font-size: 13px; background: #eee">一段<b>粗</b>字，<a href="https://example.com/a">链接</a>。<br></p>
        <blockquote><p>引文</p></blockquote>
        <table><tr><th>品名</th><th>价格</th></tr><tr><td>茶</td><td>30</td></tr></table>
        <ul><li>甲</li><li>乙<ul><li>丙</li></ul></li></ul><figure><img src="https://example.com/a.png" width="600" srcset="x"></figure>`
      clipboardData.setData('text/html', html)
      text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
    })
    await tool(page, '完成').tap()
    await expect.poll(async () => (await memosOf(token)).length).toBe(1)
    const [memo] = await memosOf(token)
    // The heading becomes a bold line of 22px, and the quotation becomes a plain paragraph. A
    // table row turns into one paragraph with a wide space between its cells. Links, nested lists
    // and the picture's width stay.
    expect(memo!.content).toBe(
      '<p><span style="font-size: 22px;"><strong>标题</strong></span></p><p>一段<strong>粗</strong>字，<a href="https://example.com/a">链接</a>。</p>' +
        '<p>引文</p><p>品名　价格</p><p>茶　30</p><ul><li><p>甲</p></li><li><p>乙</p><ul><li><p>丙</p></li></ul></li></ul>' +
        '<img style="max-width:100%;height:auto" src="https://example.com/a.png" width="600" class="editor-img">',
    )

    // Opening a memo changes nothing: the stored text is shown as it was written.
    const home = page.getByText('类别')
    await home.waitFor()
    let saves = 0
    page.on('request', (request) => void (request.url().endsWith('/memo/appUpdate') && saves++))
    await page.goto(`/pages/memo/addMemo?id=${memo!.id}`)
    await body(page).getByText('引文').tap()
    // The empty line that this tap starts must not count as a change, or merely looking at a memo
    // would save it.
    await editor(page).getByRole('button', { name: '继续输入' }).tap()
    await tool(page, '完成').tap()
    await home.waitFor()
    expect(saves).toBe(0)

    // Tapping below the text starts a new line at its end.
    await page.goto(`/pages/memo/addMemo?id=${memo!.id}`)
    await body(page).getByText('引文').waitFor()
    await editor(page).getByRole('button', { name: '继续输入' }).tap()
    await page.keyboard.type('后来')
    await tool(page, '完成').tap()
    // The old content has to be there character for character, followed by the new paragraph.
    await expect.poll(async () => (await memosOf(token))[0]!.content).toBe(`${memo!.content}<p>后来</p>`)
  })
})

test('a text looks the same in the editor and the reader, even on a dark background', async () => {
  const { page, token } = await journey.signedIn()
  const content = `<p><strong><span style="font-size: 22px">标题</span></strong></p>
    <p style="text-align: center">居中<span style="background-color: yellow">高亮</span><span style="color: #000000">黑</span><span style="color: #5677fc">蓝</span></p>
    <ul data-list="check"><li data-checked="true"><p>做完</p></li><li data-checked="false"><p>没做</p></li></ul><ol><li><p>一</p></li></ol>
    <p style="line-height: 2.5; margin-left: 2em">行高  两个空格</p><h2>别处的标题</h2>`
  const { data: id } = await journey.call('updateMemo', { title: '样子', content }, { token })
  // Describes each visible piece of text in one string, so that two screens can be compared as
  // lists. The vertical position isn't part of it, so the text may start at different heights on
  // the two screens.
  const looks = (text: ReturnType<typeof body>) =>
    text.evaluate((root) => {
      const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
      const found = []
      while (texts.nextNode()) {
        const range = document.createRange()
        // A range measures the text itself, while the box of its parent could be as wide as the
        // line. Text nodes have no style of their own, so that comes from the parent.
        range.selectNode(texts.currentNode)
        const { left, width, height } = range.getBoundingClientRect()
        const { color, backgroundColor, fontSize, fontWeight, textDecorationLine } = getComputedStyle(texts.currentNode.parentElement!)
        // The line breaks between the blocks are text nodes too, but take up no width.
        if (width)
          found.push(
            [
              texts.currentNode.textContent,
              Math.round(left),
              Math.round(height),
              color,
              backgroundColor,
              fontSize,
              fontWeight,
              textDecorationLine,
            ].join(' '),
          )
      }
      return found
    })
  for (const theme of ['day-theme', 'night-theme']) {
    // The theme is stored first and takes effect with the page load that follows.
    await page.evaluate((theme) => localStorage.setItem('tessaly:themeType', JSON.stringify(theme)), theme)
    await page.goto(`/pages/memo/addMemo?id=${id}`)
    await body(page).getByText('标题').first().waitFor()
    const written = await looks(body(page))
    // The content has ten pieces of visible text. Without this check, two empty lists would count
    // as equal.
    expect(written).toHaveLength(10)
    await page.goto(`/pages/common/recordReader?type=memo&id=${id}`)
    const view = screen(page, 'common/recordReader').locator('.rich')
    await view.getByText('标题').first().waitFor()
    const read = await looks(view)
    // The reader has its own shade of the text colour.
    const plain = (look: string) => look.replace(/rgb\((60, 74, 62|63, 69, 65)\)/, 'ink')
    // `plain` replaces the first match, and the text colour comes before the background in each
    // string. So a difference in the background still shows.
    expect(read.map(plain)).toEqual(written.map(plain))
    // Black text would be invisible on a dark background.
    expect(written.find((look) => look.startsWith('黑'))).toContain(theme === 'day-theme' ? 'rgb(0, 0, 0) ' : 'rgb(240, 240, 240)')
  }
})

/** If these got through, each of them would call `hacked()`, cover the app or link to a script. */
const hostile = [
  '<script>hacked()</script>',
  '<img src=x onerror=hacked()>',
  '<img src="x` `<script>hacked()</script>"` `>',
  '<svg onload=hacked()><script>hacked()</script></svg>',
  '<svg><style><img src=x onerror=hacked()></style></svg>',
  '<iframe src="javascript:parent.hacked()"></iframe>',
  '<iframe srcdoc="<script>parent.hacked()</script>"></iframe>',
  '<object data="javascript:hacked()"></object><embed src="javascript:hacked()">',
  '<a href="javascript:hacked()">链接</a>',
  '<a href=" &#106;avascript:hacked()">链接</a>',
  '<a href="data:text/html,<script>opener.hacked()</script>">链接</a>',
  '<form action="javascript:hacked()"><input autofocus onfocus=hacked()><button>发送</button></form>',
  '<details open ontoggle=hacked()>更多</details>',
  '<video><source onerror=hacked()></video><audio src=x onerror=hacked()></audio>',
  '<body onload=hacked()><p onclick=hacked() onpointerover=hacked()>文字</p>',
  '<div style="position:fixed;inset:0;z-index:99;background:url(javascript:hacked())">盖住</div>',
  '<div class="loading mask" id="app" style="width:100vw;height:100vh">盖住</div>',
  '<p style="behavior:url(x);-moz-binding:url(x);width:expression(hacked())">文字</p>',
  '<link rel=stylesheet href="javascript:hacked()"><meta http-equiv=refresh content="0;url=javascript:hacked()"><base href="javascript:">',
  '<template><img src=x onerror=hacked()></template><noscript><p title="</noscript><img src=x onerror=hacked()>"></noscript>',
  `<img src="/prod-api/profile/x.png' onerror='hacked()" style='font-family:"x" onerror="hacked()'>`,
  "<img src=\"data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' onload='hacked()'/>\">",
  // This would hide what follows it.
  '<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=1 onerror=hacked()&gt;">',
]
test('nothing in a stored or pasted text can run or cover other parts of the screen', async () => {
  // The browser's own protection is switched off, because cleaned text has to be harmless without it.
  const { page, token } = await journey.signedIn({ bypassCSP: true })
  // All fragments go into one memo, and the harmless paragraph in front tells when the text is on
  // the screen.
  const content = `<p>开头</p>${hostile.join('')}`
  const { data: id } = await journey.call('updateMemo', { title: '坏', content }, { token })
  // The script runs before the page's own at each load, so `hacked` exists in time. A new load
  // also starts without the mark, which makes the checks independent of each other.
  await page.addInitScript('window.hacked = () => { window.wasHacked = true }')
  // Returns the tags, attributes and addresses that break the rules instead of a yes or no, so a
  // failure names what got through. Tags are checked against a list of permitted ones, and
  // addresses must be http, https or below `/prod-api/`.
  const inspect = (text: ReturnType<typeof body>) =>
    text.evaluate((root) => {
      const all = [...root.querySelectorAll<HTMLElement>('*')]
      return {
        hacked: 'wasHacked' in window,
        tags: all
          .filter(({ tagName }) => !/^(P|DIV|SPAN|BR|HR|IMG|A|B|STRONG|UL|OL|LI|TABLE|TBODY|TR|TD)$/.test(tagName))
          .map(({ tagName }) => tagName),
        attributes: all.flatMap((element) => element.getAttributeNames()).filter((name) => /^(on|srcdoc|id|action|formaction)/.test(name)),
        addresses: all
          .flatMap((element) => [element.getAttribute('href'), element.getAttribute('src')])
          .filter((address) => address && !/^(https?:|\/prod-api\/)/.test(address)),
        floating: all.filter((element) => !/static|relative/.test(getComputedStyle(element).position)).length,
      }
    })
  const harmless = { hacked: false, tags: [], attributes: [], addresses: [], floating: 0 }

  await page.goto(`/pages/memo/template?id=${id}`)
  await screen(page, 'memo/template').getByText('坏').tap()
  const view = page.getByRole('dialog').locator('.rich')
  await view.getByText('开头').waitFor()
  // Cleaning must keep the readable words: '链接' occurs three times, '盖住' twice and '文字' twice,
  // which makes seven.
  expect((await view.innerText()).match(/链接|盖住|文字/g)).toHaveLength(7)
  // Script addresses and click handlers do nothing until they are clicked, so each element gets a
  // click before the inspection.
  await view.evaluate((root) =>
    root.querySelectorAll('*').forEach((element) => element.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))),
  )
  expect(await inspect(view)).toEqual(harmless)

  // A link can contain its own text.
  await page.goto(`/pages/memo/templateDetail?${new URLSearchParams({ info: content })}`)
  // Here the text comes out of the address, so no cleaning done while storing a memo could help
  // this screen.
  const template = screen(page, 'memo/templateDetail').locator('.rich')
  await template.getByText('开头').waitFor()
  expect(await inspect(template)).toEqual(harmless)

  await page.goto(`/pages/memo/addMemo?id=${id}`)
  await body(page).getByText('开头').waitFor()
  expect(await inspect(body(page))).toEqual(harmless)
  // The fragments are pasted one by one, so that an unclosed one can't swallow the next.
  for (const html of hostile)
    await body(page).evaluate((text, html) => {
      const clipboardData = new DataTransfer()
      clipboardData.setData('text/html', html)
      text.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
    }, html)
  // Handlers such as `onerror` run later than the paste, so they get time to fire before the text
  // is inspected.
  await page.waitForTimeout(300)
  expect(await inspect(body(page))).toEqual(harmless)

  // Without cleaning, the fragments are really harmful.
  await page.evaluate((html) => (document.body.innerHTML = html), content)
  // This shows that the checks above could have failed at all. It must come last, because it
  // replaces the whole page.
  await expect.poll(() => page.evaluate(() => 'wasHacked' in window)).toBe(true)
})

test('if two phones write the same memo, both texts are kept as separate memos', async () => {
  const first = await journey.signedIn()
  const { token } = first
  const { data: id } = await journey.call('updateMemo', { content: '<p>共同</p>' }, { token })
  const second = await journey.secondPhone(first)
  // Both phones load '共同' before either of them writes, so the second one later saves on top of an
  // outdated copy.
  for (const page of [first.page, second]) {
    await page.goto(`/pages/memo/addMemo?id=${id}`)
    await expect.poll(() => body(page).innerText()).toBe('共同')
  }
  for (const [page, text] of [
    [first.page, '甲'],
    [second, '乙'],
  ] as const) {
    await write(page, text)
    await tool(page, '返回').tap()
    // The first phone turns '共同' into '共同甲'. The second then adds '共同乙' beside it, so the count of
    // two below leaves no room for the old text.
    await expect.poll(async () => (await memosOf(token)).map(({ plain }) => plain)).toContain(`共同${text}`)
  }
  expect(await memosOf(token)).toHaveLength(2)
})

test('a check box in a memo can be ticked in the reader', async () => {
  const { page, token } = await journey.signedIn()
  const content = '<ul data-list="check"><li data-checked="false"><p>牛奶</p></li><li data-checked="false"><p>鸡蛋</p></li></ul>'
  const { data: id } = await journey.call('updateMemo', { title: '采购', content }, { token })
  await page.goto(`/pages/common/recordReader?type=memo&id=${id}`)
  // `place` counts from 0. The box is drawn to the left of its item, so the tap goes 16px outside
  // the item's edge.
  async function tick(place: number) {
    const box = (await page.locator('li[data-checked]').nth(place).boundingBox())!
    await page.touchscreen.tap(box.x - 16, box.y + 12)
  }
  await tick(1)
  await page.locator('li[data-checked=true]').getByText('鸡蛋').waitFor()
  const stored = async () => (await journey.call('detailMemo', {}, { token, id })).data.content
  // `replace` changes the first match only, and the words behind the attribute select the item. So
  // '鸡蛋' is expected to be ticked, '牛奶' not.
  await expect.poll(stored).toBe(content.replace('false"><p>鸡蛋', 'true"><p>鸡蛋'))

  // The memo is loaded again while two boxes are being ticked.
  await page.route(
    '**/memo/detail/*',
    (route) => route.fetch().then(async (response) => (await tick(1), await tick(0), route.fulfill({ response }))),
    { times: 1 },
  )
  // The held reply was fetched while '鸡蛋' was ticked. Before the page receives it, the taps untick
  // '鸡蛋' and tick '牛奶', so the reply is older than both. If it won, the two taps would be lost.
  await leaveApp(page)
  await expect.poll(stored).toBe(content.replace('false"><p>牛奶', 'true"><p>牛奶'))
  await tick(0)
  await expect.poll(stored).toBe(content)

  // If another device has changed the memo since, the new text is shown before anything in it is ticked.
  await journey.call('updateMemo', { id, content: content.replace('牛奶', '两瓶牛奶') }, { token })
  await tick(0)
  await page.locator('li[data-checked=false]').getByText('两瓶牛奶').waitFor()
  // The tap before brought the new text and left the box empty, so it takes a second one to tick
  // it.
  await tick(0)
  await expect.poll(stored).toBe(content.replace('false"><p>牛奶', 'true"><p>两瓶牛奶'))

  // If the reply to a tick is lost, it still counts as the user's own.
  await page.route('**/memo/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  // The server receives this tick, but the page sees a failed request. The tick has to stay
  // visible, and the next tap must not take the stored state for somebody else's change.
  await tick(1)
  await page.getByText('网络请求失败').waitFor()
  await page.locator('li[data-checked=true]').getByText('鸡蛋').waitFor()
  await tick(1)
  await page.locator('li[data-checked=false]').getByText('鸡蛋').waitFor()
  expect(await page.getByText('内容已在别处修改').count()).toBe(0)
})
