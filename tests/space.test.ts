/*
 * Drives the storage screens in a browser page and checks what a user sees after stock, dates,
 * spaces and archive change. The tests sign in through the shared journey, create goods by tapping
 * or by direct calls with the account's token, and then read the cards and totals. Where timing
 * matters, a route holds back, refuses or drops a reply, so the test and not the network decides
 * the order of events. Such routes and waits have to be set up before the tap that causes the
 * request. The expected totals count on an account that starts without goods.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'
import { longPress, middleOf, swipe } from './touch'
import { UNTIL_TOLD, slowNetwork } from './slowNetwork'

const journey = useJourney()
/**
 * Reads the card titles in the order shown, at this very moment and without waiting. While the
 * list can still change, the call therefore belongs in expect.poll.
 */
const names = (list: Locator) => list.locator('article h2').allTextContents()

/**
 * A gate for route handlers: held stays pending until release is called, and from then on lets
 * everything through. The promise runs its callback at once, so release is already set when the
 * object is returned, which the compiler can't see and the exclamation mark tells it.
 */
function hold() {
  let release!: () => void
  return { held: new Promise<void>((done) => (release = done)), release }
}

test('goods are stored, added and removed, used up, archived and restored', async () => {
  const { page } = await journey.signedIn()
  await button(page, '收纳储物').tap()
  const list = screen(page, 'space/listSpacePageSize')
  await shows(list, '这里空空如也')
  await button(list, '添加物品').tap()
  const editor = screen(page, 'space/addSpaceGoods')
  await editor.getByLabel('物品名称').fill('牛奶')
  await button(editor, '增加').tap()
  // The date picker is confirmed as it opens, on today. With the shelf life of 7 days, the card
  // must then say that the milk expires in 7 days, and the milk counts as 临期.
  await editor.getByText('生产日期').tap()
  await button(page, '确定').tap()
  await editor.getByText('7天').tap()
  await button(editor, '添加物品').tap()
  await shows(list, '7天后过期')
  await shows(list, '临期1过期0最近已消耗0')

  // The stepper shows the new stock before the server has it.
  const { held, release } = hold()
  // Once release has been called, held is settled and this route passes later updates on without
  // delay, so it can stay in place for the rest of the test.
  await page.route('**/goodsLog/appUpdate', (route) => held.then(() => route.continue()))
  await button(list, 'x2').tap()
  await button(list, '减少').tap()
  await shows(list.getByRole('group', { name: '库存' }), '1')
  release()
  await button(list, 'x1').tap()

  // The newest matching route goes first, and this one serves a single request. One update is
  // refused, and the later ones reach the route above again. The refused step must take the shown
  // stock from 2 back to 1.
  await page.route('**/goodsLog/appUpdate', (route) => route.fulfill({ json: { code: 500, msg: '稍后再试' } }), { times: 1 })
  await button(list, '增加').tap()
  await page.getByText('稍后再试').waitFor()
  await button(list, 'x1').waitFor()

  await longPress(list.getByText('牛奶'))
  await button(page, '出库记录').tap()
  // The stock is 1, so 2 is refused and nothing is booked. Taking out 1 leaves 0, which moves the
  // milk from 临期 to 已消耗.
  await page.getByPlaceholder('请输入数量').fill('2')
  await button(page, '确认出库').tap()
  await page.getByText('出库数量不能超过库存').waitFor()
  await page.getByPlaceholder('请输入数量').fill('1')
  await button(page, '确认出库').tap()
  await shows(list, '临期0过期0最近已消耗1')
  await list.getByRole('radio', { name: '已消耗' }).tap()
  await list.getByText('牛奶').tap()

  const detail = screen(page, 'space/goodsDetail')
  await button(detail, '日志').tap()
  const log = screen(page, 'space/goodsLog')
  // The 2 pieces went out in two steps, one with the stepper and one with the form. The refused
  // addition has left no entry, or the sum would be +3.
  await shows(log, '入库+2出库-2')
  // Deleting an entry takes its effect on the stock back: the stock was 0, and without one of the
  // two removals it is 1.
  await button(log, '删除').first().tap()
  await button(page, '确定').tap()
  await shows(log, '出入库日志牛奶当前库存1件')
  await page.goBack()
  await shows(detail, '1库存')
  await button(detail, '归档').tap()
  await button(page, '确定').tap()
  await shows(list, '已消耗0')
  await button(list, '管理菜单').tap()
  await button(page, '物品归档').tap()
  await button(page, '恢复').tap()
  await page.getByText('暂无归档物品').waitFor()
  await page.goBack()
  await shows(list, '临期1')

  // The new goods are visible, although the list only showed what was used up, and only the milk.
  await page.getByPlaceholder('搜索物品...').fill('牛奶')
  await page.keyboard.press('Enter')
  await button(list, '添加物品').tap()
  await editor.getByLabel('物品名称').fill('盐')
  // The date on the package comes back when a shelf life is deleted, digit by digit.
  for (const date of ['生产日期', '到期日期']) {
    await editor.getByText(date).tap()
    await button(page, '确定').tap()
  }
  for (const typed of ['30', '3', '']) await editor.getByRole('textbox', { name: '保质期' }).fill(typed)
  await button(editor, '添加物品').tap()
  // The salt doesn't match the search for milk, so its card also proves that the search was
  // dropped along with the filter.
  await expect.poll(() => names(list)).toEqual(['盐', '牛奶'])
  // Both dates were confirmed as today, so this text means that the picked date is back. If the 3
  // typed on the way had stuck, the salt would expire in 3 days.
  await shows(list, '今天过期')
})

// The late list still says 3 eggs, while the user has already gone down to 2. It is let through
// either right after the tap or once the change is stored, and both times the card has to end at
// x2.
test.each(['before', 'after'])('a list that arrives %s a changed stock is stored never shows the old stock again', async (when) => {
  const { page, token } = await journey.signedIn()
  for (const [name, num] of Object.entries({ 鸡蛋: 3, 牛奶: 1 })) await journey.call('updateGoods', { name, num }, { token })
  await page.goto('/pages/space/listSpacePageSize')
  const list = screen(page, 'space/listSpacePageSize')
  await button(list, 'x3').waitFor()
  const { held, release } = hold()
  // Set only after the first list has arrived, so that the page has cards to tap while the reload
  // is held.
  await page.route('**/goods/appPage', async (route) => {
    // The totals never arrive.
    if (route.request().postDataJSON().pageSize === 1) return
    // The reply is fetched first and held afterwards. That makes it old: it carries the stock from
    // before the tap on 减少. Waiting before the fetch would deliver the new stock and prove
    // nothing.
    const response = await route.fetch()
    await held
    await route.fulfill({ response })
  })
  // The wait starts before the tap that causes the reload, because a request that has already gone
  // out would be missed. The page size tells the list from the request for totals.
  const reloaded = page.waitForRequest((request) => request.url().endsWith('appPage') && request.postDataJSON().pageSize > 1)
  await longPress(list.getByText('牛奶'))
  await button(page, '设为已消耗').tap()
  await reloaded
  await button(list, 'x3').tap()
  const isStored = page.waitForResponse(/goods\/appDetail/).then((response) => response.finished())
  await button(list, '减少').tap()
  await list.getByRole('group', { name: '库存' }).getByText('2').waitFor()
  if (when === 'after') await isStored
  release()
  // The milk is used up and leaves the list, which shows that the late reply has been taken in.
  // Only then does x2 on the eggs say something about the old stock.
  await expect.poll(() => names(list), { timeout: 20_000 }).toEqual(['鸡蛋'])
  await button(list, 'x2').waitFor()
})

test('a change of stock whose reply got lost is made once, and each of the next ones is counted', async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateGoods', { name: '牛奶', num: 5 }, { token })
  await page.goto('/pages/space/listSpacePageSize')
  const list = screen(page, 'space/listSpacePageSize')
  // The fetch lets the server store the change, and the abort then makes the page believe that the
  // request failed. A page that simply repeats it would add the piece twice.
  await page.route('**/goodsLog/appUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  await button(list, 'x5').tap()
  await button(list, '增加').tap()
  // 5 + 1 = 6. If the repeated request had been counted again, the card would reach 7.
  await button(list, 'x6').tap()
  const net = await slowNetwork(page)
  // Each number has to appear before the next tap, while the network is slow. The end must be 6 +
  // 3 = 9, so neither the protection against repeats nor an older reply may swallow a step.
  for (const shown of ['7', '8', '9']) {
    await button(list, '增加').tap()
    await list.getByRole('group', { name: '库存' }).getByText(shown).waitFor()
  }
  await net.quiet()
  await button(list, 'x9').waitFor()
})

test('an amount that was being saved when the phone dropped the app is offered again, and added once', async () => {
  const { page: dropped, token } = await journey.signedIn()
  const ask = journey.asking(token)
  // ask is bound to the token and gives the id itself, whereas journey.call returns an object that
  // holds it in data.
  const id = await ask('updateGoods', { name: '牛奶', num: 3 })
  const amount = (page: Page) => page.getByRole('textbox', { name: '数量' })
  async function open(page: Page) {
    await page.goto(`/pages/space/goodsDetail?id=${id}`)
    await button(page, '入库').tap()
  }
  await open(dropped)
  // What is typed takes the place of the offered amount.
  await amount(dropped).tap()
  await dropped.keyboard.type('12')
  // Settles when the server has answered. The route never passes the answer on, so the page is
  // still waiting for it when it is closed.
  const isStored = new Promise((done) => void dropped.route('**/goodsLog/appUpdate', (route) => route.fetch().then(done)))
  await button(dropped, '确认入库').tap()
  await isStored
  // A page of the same context shares the local storage of the dropped one, but not its session
  // storage, much like an app that is started anew.
  const page = await dropped.context().newPage()
  await dropped.close()
  await open(page)
  await button(page, '恢复').tap()
  await expect.poll(() => amount(page).inputValue()).toBe('12')
  await button(page, '确认入库').tap()
  await page.getByText('入库成功').waitFor()
  // 3 + 12 = 15. Booking the restored amount a second time would give 27.
  expect(await ask('detailsGoods', { id })).toMatchObject({ num: 15 })
})

test('no goods are missing between pages, and a late page never appears in another space', async () => {
  const { page, token } = await journey.signedIn()
  const { data: spaceId } = await journey.call('updateTypeTime', { name: '厨房', category: 'space' }, { token })
  await journey.call('updateGoods', { name: '盐', num: 1, spaceId }, { token })
  // With the salt, 61 goods fill more than one page. The newest come first, so 箱59 leads the list
  // and the salt, which was added before the boxes, ends it.
  const boxes = Array.from({ length: 60 }, (_, i) => `箱${i}`)
  for (const name of boxes) await journey.call('updateGoods', { name, num: 1 }, { token })

  const { held, release } = hold()
  const isLate = (body: { pageNum: number }) => body.pageNum === 2
  await page.route('**/goods/appPage', async (route) => {
    // Here the request itself is held, before it reaches the server, so the second page is still
    // on its way when the user swipes to the other space.
    if (isLate(route.request().postDataJSON())) await held
    await route.continue()
  })
  const asked = page.waitForRequest((request) => request.url().endsWith('appPage') && isLate(request.postDataJSON()))
  await button(page, '收纳储物').tap()
  const list = screen(page, 'space/listSpacePageSize')
  await list.locator('article').last().scrollIntoViewIfNeeded()
  const late = await asked
  await swipe(list.locator('article').nth(2), { x: -260 })
  await expect.poll(() => names(list)).toEqual(['盐'])
  release()
  // The check below needs the late reply to have arrived completely. Before that, the list would
  // hold just the salt simply because nothing else had come.
  await (await late.response())!.finished()
  await button(list, '切换布局').tap()
  expect(await names(list)).toEqual(['盐'])
  await button(list, '切换布局').tap()

  // What is used up disappears from the server's list, so all later goods move up by one.
  await list.getByRole('tab', { name: '全部' }).tap()
  await longPress(list.getByText('箱59'))
  await button(page, '设为已消耗').tap()
  await shows(list, '已消耗1')
  await expect
    .poll(
      async () => {
        // Scrolls on every try, because each page that arrives makes the list longer and the next
        // one is loaded from its new end.
        await list
          .locator('main')
          .first()
          .evaluate((main) => main.scrollTo(0, main.scrollHeight))
        // Leaves out 箱59, whose card may or may not still be there. The other 59 boxes and the
        // salt must all appear, in order and without duplicates.
        return (await names(list)).filter((name) => name !== '箱59')
      },
      { timeout: 20_000 },
    )
    .toEqual([...boxes.toReversed().slice(1), '盐'])
})

test('the older screens: a space is named, a stock changed, and a floor saved by going back', async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateGoods', { name: '盐', num: 1 }, { token })
  await page.goto('/pages/space/listSpace')
  const list = screen(page, 'space/listSpace')
  await button(list, '增加').tap()
  await shows(list, '盐2')
  await button(list, '管理分类').tap()
  await button(page, '增加空间').tap()
  // These characters have a meaning of their own in a URL, so the name only arrives whole if it is
  // escaped wherever it becomes part of an address.
  await page.getByPlaceholder('请输入分类名称').fill('A&B=100%')
  await button(page, '保存').tap()
  await shows(screen(page, 'space/listHome'), 'A&B=100%')

  await page.goto('/pages/space/listSpaceList')
  await button(page, '增加空间').tap()
  await page.getByPlaceholder('请输入空间名称').fill('阁楼')
  // Nothing is tapped to save: leaving the screen has to store the name, together with the floor
  // 1F that was never touched.
  await page.goBack()
  await shows(screen(page, 'space/listSpaceList'), '阁楼楼层：1F')
})

test("an iPhone's widget gets goods in every state, and each change of stock", async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateGoods', { name: '药', num: 3, expireTime: '2001-01-01' }, { token })
  await journey.call('updateGoods', { name: '盐', num: 2 }, { token })
  const heard: unknown[] = []
  // Has to be in place before the page loads, as does the script below that calls it. The list
  // lives in the test, so it keeps what was sent whatever happens to the page.
  await page.exposeFunction('hear', (text: string) => heard.push(JSON.parse(text)))
  await page.addInitScript(`window.tessalyPlugins = { TimelineWidget: { syncSpaceData: ({ data }) => hear(data) } }`)
  await page.goto('/pages/space/listSpacePageSize?platform=ios')
  await expect.poll(() => heard.at(-1)).toMatchObject({ total: 2, expired: 1, lowStock: 0 })
  await button(page, 'x2').tap()
  await button(page, '减少').tap()
  // The salt goes from 2 to 1 and now counts as low, while 3 pieces of medicine don't. The expired
  // medicine comes first among the pending goods.
  await expect.poll(() => heard.at(-1)).toMatchObject({ lowStock: 1, pendingItems: [{ name: '药' }, { name: '盐' }] })

  // The search doesn't matter: the expired medicine stays in the widget.
  const count = heard.length
  await page.getByPlaceholder('搜索物品...').fill('盐')
  await page.keyboard.press('Enter')
  await expect.poll(() => heard.length).toBeGreaterThan(count)
  expect(heard.at(-1)).toMatchObject({ total: 2, expired: 1 })
})

test('a double tap only restores one of the archived goods, and not the next one, too', async () => {
  const { page, token } = await journey.signedIn()
  for (const name of ['灯', '伞']) {
    const { data: id } = await journey.call('updateGoods', { name, num: 1 }, { token })
    await journey.call('appChangeStatusGoods', { id, status: -1 }, { token })
  }
  await page.goto('/pages/space/archiveGoods')
  const archive = screen(page, 'space/archiveGoods')
  await shows(archive, '2件物品')
  // The place is measured once, before the first tap. When the restored goods leave the list, the
  // next button can move to this spot, where the second tap would hit it.
  const { x, y } = await middleOf(button(archive, '恢复').first())
  const restored: string[] = []
  page.on('request', (request) => request.url().includes('appChangeStatus') && restored.push(request.url()))
  await page.touchscreen.tap(x, y)
  await page.touchscreen.tap(x, y)
  await shows(archive, '1件物品')
  // The count of 1 on the screen could also be a moment between two restores, so the requests are
  // counted as well.
  expect(restored).toHaveLength(1)
})
