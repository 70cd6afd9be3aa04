/*
 * Walks through the recipe screens in a real page: writing a recipe, planning and ticking off
 * meals, shopping, sorting, importing and deleting. Each test signs in through the shared
 * `journey`, taps its way from screen to screen, and waits with `shows` or `expect.poll` until the
 * page has caught up. Where tapping would take too long or the server's own records matter,
 * `journey.call` and `journey.asking` use the token of the same sign-in. Several tests hold, drop
 * or abort requests with `page.route` to fix the order in which replies arrive. The steps of a
 * test build on each other, so they can't be reordered.
 */
import type { Locator, Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { pickFiles } from './picking'
import { button, settled, shows, textOf } from './reading'
import { UNTIL_TOLD } from './slowNetwork'
import { swipe } from './touch'

const journey = useJourney()
/**
 * A leap day and a Tuesday. Its week runs from 2028-02-28 to 2028-03-05, so the plan has to cross
 * the end of a month.
 */
const TODAY = '2028-02-29'
/**
 * The offset is written out, so the moment is the same on a machine in any time zone: 02:00 UTC.
 */
const NOW = new Date(`${TODAY}T10:00:00+08:00`)

/**
 * The match is exact because a short name such as 汤 can be part of a longer one. The tap only
 * toggles and doesn't wait until the change is saved; use `settled` or the shown count for that.
 */
const tick = (within: Locator, name: string) => within.getByRole('checkbox', { name, exact: true }).tap()
const back = (from: Locator) => from.locator('.bar').getByRole('button', { name: '返回' }).tap()
/**
 * The count is part of the button's exact name, so the first tap also checks how many rows are
 * ticked. The wait at the end makes sure that the next tap meets the screen below and not the one
 * that is closing.
 */
async function importTicked(page: Page, from: Locator, count: number) {
  await button(from, `导入 (${count})`).tap()
  await button(page, '确定').tap()
  await from.waitFor({ state: 'detached' })
}
/**
 * An image that is still loading or is broken has a `naturalWidth` of 0, so only pictures with
 * real pixels are counted.
 */
const drawnPictures = (within: Locator) =>
  within.locator('img').evaluateAll((all) => all.filter((img) => (img as HTMLImageElement).naturalWidth).length)

test('a new user writes a recipe with pictures, imported categories and ingredients, and it is complete when it is opened again', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/')
  await button(page, '菜谱').tap()
  await button(screen(page, 'recipe/listPlan'), '菜谱').tap()
  const list = screen(page, 'recipe/listRecipe')
  await button(list, '添加菜谱').first().tap()
  const editor = screen(page, 'recipe/addRecipe')
  await editor.getByLabel('菜名').fill('糖醋蛋')
  // With nothing but a name, this tap must not finish the recipe: the steps below go on in the
  // same editor.
  await button(editor, '立即创建').tap()
  await editor.getByText('请选择分类').tap()
  await button(editor, '添加分类').tap()
  const types = screen(page, 'recipe/listClass')
  await button(types, '导入常用分类').tap()
  await tick(screen(page, 'recipe/listClassTemp'), '家常菜')
  await importTicked(page, screen(page, 'recipe/listClassTemp'), 1)
  await button(types, '添加分类').tap()
  await screen(page, 'recipe/addClass').getByLabel('分类名称').fill('妈妈&我')
  await button(page, '保存分类').tap()
  // `shows` compares the text without blanks, so this checks the order as well: the imported
  // category comes before the new one.
  await shows(types, '家常菜妈妈&我')
  await back(types)
  // The category was created for this recipe, so it is chosen.
  await editor.getByText('妈妈&我').first().waitFor()

  // Ticked rows are imported even if the filter hides them. What has been imported can't be ticked again.
  await button(editor, '主材库').tap()
  const library = screen(page, 'recipe/materials')
  await button(library, '导入模板').tap()
  const templates = screen(page, 'recipe/materialsTemp')
  await tick(templates, '番茄')
  await templates.getByRole('radio', { name: '禽蛋' }).tap()
  await templates.getByText('全选').tap()
  // The tomato and the ten rows under 禽蛋 make 11 ticked, while the filter shows only 10. The first
  // number may therefore be the larger one.
  await shows(templates, '已选11/10种')
  await importTicked(page, templates, 11)
  await button(library, '导入模板').tap()
  await tick(templates, '番茄')
  await page.getByText('该主材已导入').waitFor()
  await back(templates)
  await button(library, '添加主材').tap()
  await library.getByPlaceholder('请输入主材名称').fill('糖:醋')
  await button(library, '确认保存').tap()
  // Eleven imported ingredients and the one just added by hand.
  await shows(library, '12种食材')
  await back(library)

  // The ':' and '|' here come back as the full-width '：' and '｜' in the recipe, both in its
  // details and when it is edited again. The library keeps the name as it was typed.
  for (const [name, amount] of [
    ['糖:醋', '1:2|各3勺'],
    ['鸡蛋', '3个'],
  ] as const) {
    await button(editor, '添加').tap()
    await editor.getByRole('dialog').getByText(name, { exact: true }).tap()
    // A new ingredient is added at the end, so the last amount field belongs to the one that was
    // just chosen.
    await editor.getByPlaceholder('用量').last().fill(amount)
  }
  await pickFiles(button(editor, '封面'))
  await page.getByText('上传成功').waitFor()
  await editor.getByLabel('正文').tap()
  await button(editor, '加粗').tap()
  // The keyboard writes to whatever has the focus, so the button for bold text must leave it in
  // the body. The `strong` checked further down proves both.
  await page.keyboard.type('先煎蛋')
  await pickFiles(button(editor, '插入图片'))
  await editor.getByAltText('步骤图片').waitFor()
  await editor.getByLabel('价格').fill('一千')
  await button(editor, '立即创建').tap()
  await page.getByText('价格不是有效的数字').waitFor()
  await editor.getByLabel('价格').fill('12.50')

  // Nothing is filled in again after the reload. The draft has to come back by itself, with its
  // category, ingredients, pictures, text and the corrected price.
  await page.reload()
  await button(editor, '立即创建').tap()
  await editor.waitFor({ state: 'detached' })
  await list.getByText('糖醋蛋').tap()
  const detail = screen(page, 'recipe/detailRecipe')
  await shows(detail, '¥12.5')
  // Read it as the count, then number, name and amount of each row: 1, 糖：醋, 1：2｜各3勺, then 2, 鸡蛋,
  // 3个.
  await shows(detail, '所需主材2种1糖：醋1：2｜各3勺2鸡蛋3个')
  await shows(detail.locator('.rich-view strong'), '先煎蛋')
  await detail.getByAltText('步骤图片').scrollIntoViewIfNeeded()
  // The cover and the picture of the step.
  await expect.poll(() => drawnPictures(detail)).toBe(2)

  await button(detail, '编辑菜谱').tap()
  await expect.poll(() => editor.getByPlaceholder('用量').first().inputValue()).toBe('1：2｜各3勺')
  await button(editor, '添加').tap()
  await editor.getByRole('dialog').getByText('糖:醋').tap()
  await page.getByText('已添加该主材').waitFor()
  await button(editor, '关闭').tap()
  await button(editor, '移除').first().tap()
  await button(editor, '保存修改').tap()
  // The refused duplicate has left no row behind, and 鸡蛋 moves from number 2 to number 1 once the
  // row before it is removed.
  await shows(detail, '所需主材1种1鸡蛋3个制作步骤先煎蛋')
})

test('imported recipes are planned for a week, added up for shopping, and logged once as a meal', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setSystemTime(NOW)
  await page.goto('/pages/recipe/listPlan')
  const home = screen(page, 'recipe/listPlan')
  await shows(home, '2028.02.28-2028.03.05')
  await button(home, '添加计划').last().tap()
  const plan = screen(page, 'recipe/viewPlan')
  await plan.getByText('点击添加午餐计划').tap()
  const list = screen(page, 'recipe/listRecipe')
  await button(list, '导入家常菜').tap()
  const templates = screen(page, 'recipe/listRecipeTemp')
  await tick(templates, '番茄炒蛋')
  // The search hides the dish that is already ticked. 全选 then adds the only match, which makes 2.
  await templates.getByRole('searchbox').fill('蛋花汤')
  await templates.getByText('全选').tap()
  await importTicked(page, templates, 2)

  // Needs a list that was opened for a meal without dishes, because the expected count is simply
  // the number of names. Waiting for the count before finishing makes sure that all ticks have
  // registered.
  async function choose(...names: string[]) {
    for (const name of names) await tick(list, name)
    await shows(list, `已选${names.length}道菜`)
    await button(list, '完成').tap()
    await list.waitFor({ state: 'detached' })
  }
  await choose('番茄炒蛋', '紫菜蛋花汤')
  // The second number is what is planned, the first what has been eaten. 番茄炒蛋 has 250 kcal, so the
  // soup adds 100. With the dinner of 250, the day comes to the 600 seen below.
  await shows(plan, '午餐0/350kcal')
  await plan.getByRole('tab', { name: '周' }).tap()
  for (const day of ['2028-02-29', '2028-03-05']) {
    await button(plan.getByRole('group', { name: day }), '添加晚餐').tap()
    await choose('番茄炒蛋')
  }
  await shows(plan.getByRole('group', { name: '2028-03-05' }), '0卡0/250番茄炒蛋')
  await back(plan)

  await button(home, '今日采购').tap()
  const shopping = screen(page, 'recipe/shopping')
  await shopping.getByText('鸡蛋', { exact: true }).first().tap()
  // Only today counts. 番茄炒蛋 is planned for lunch and dinner, so the 6 eggs are 2 times 3 and the 4
  // tomatoes 2 times 2. The dinner on Sunday would raise them to 9 and 6.
  await shows(shopping, '家常菜6项●番茄4个●鸡蛋6个番茄炒蛋6个')
  await shows(shopping, '汤羹7项')
  await back(shopping)

  const mark = home.getByRole('region', { name: '晚餐' }).getByRole('checkbox')
  const logged = async () => (await journey.call('listMeals', {}, { token })).data
  // Starts from an open mark and ends with the dinner's 250 kcal counted. It waits for the mark to
  // settle first, since a tap too soon after the last one would be taken as part of it.
  async function finish() {
    await settled(mark, false)
    await mark.tap()
    await page.getByRole('switch', { name: '同步三餐' }).tap()
    await button(page, '确认完成').tap()
    await shows(home, '250/600kcal')
  }
  await finish()
  await settled(mark, true)
  await mark.tap()
  await shows(home, '星期二0/600kcal')
  // Taking the tick away also removes the meal that was logged with it.
  await expect.poll(logged).toEqual([])
  await finish()
  // The array has to match in length too, so finishing twice must not leave two meals.
  await expect.poll(logged).toMatchObject([{ content: '番茄炒蛋', type: 2, time: '2028-02-29 18:00:00', heat: 250 }])

  // If a day can't be read, the screen shows neither the dishes of another day nor an empty plan.
  await page.route('**/recipePlan/appList', (route) => route.abort())
  // From Tuesday, the swipe leads to the Monday of the next week, 6 March.
  await swipe(home.locator('.ring'), { x: -220 })
  await shows(home, '03月06日星期一加载失败')
  await page.unroute('**/recipePlan/appList')
  await button(home, '回本周').tap()
  await shows(home, '02月29日星期二250/600kcal')

  // If the day can't be read after a tick, it is read again once the server can be reached.
  await page.route('**/recipePlan/appList', (route) => route.abort(), { times: 1 })
  await mark.tap()
  await page.getByText('加载失败').waitFor()
  // The route drops a single request, so the read that follows this event gets through. The total
  // is 0 because the tap took the tick away.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await shows(home, '02月29日星期二0/600kcal')
})

test('two dishes that are ticked quickly stay as chosen, even if the plan is only read again after the second tick', async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  // Both dishes start as done, so the two taps below take ticks away.
  for (const name of ['粥', '汤']) {
    const dish = { recipeId: await ask('updateRecipe', { name }), time: TODAY, type: 1 }
    await ask('appDoneRecipePlan', { id: await ask('updateRecipePlan', dish) })
  }
  await page.clock.setSystemTime(NOW)
  await page.goto('/pages/recipe/listPlan')
  const marks = screen(page, 'recipe/listPlan').getByRole('checkbox')
  await settled(marks.first(), true)
  const held: Route[] = []
  // Set only after the first load, or the marks would never appear. Each later read of the plan
  // waits in `held` until the test lets it go.
  await page.route('**/recipePlan/appList', (route) => void held.push(route))
  await marks.first().tap()
  await expect.poll(() => held.length).toBe(1)
  await marks.last().tap()
  await expect.poll(() => held.length).toBe(2)
  // The wait starts before the request is let go, or a quick reply could be missed. The second
  // read is still held, so the marks have to be right with the first reply alone.
  await Promise.all([page.waitForResponse('**/recipePlan/appList'), held[0]!.continue()])
  for (const mark of await marks.all()) await settled(mark, false)
  expect(await marks.and(page.locator('[aria-checked=true]')).count()).toBe(0)
  await held[1]!.continue()
})

test('recipes are sorted, removed from a meal and deleted', async () => {
  const { page, token } = await journey.signedIn()
  for (const [name, price] of Object.entries({ 汤: 9, 鱼: 30, 粥: 4 })) await journey.call('updateRecipe', { name, price }, { token })
  await page.clock.setSystemTime(NOW)
  await page.goto('/pages/recipe/viewPlan')
  const plan = screen(page, 'recipe/viewPlan')
  await plan.getByText('点击添加午餐计划').tap()
  const list = screen(page, 'recipe/listRecipe')
  const names = () => list.locator('article h2').allTextContents()
  // Each string is split into its characters. The first tap sorts by falling price (30, 9, 4), the
  // second by rising price.
  for (const order of ['鱼汤粥', '粥汤鱼']) {
    await list.getByRole('radio', { name: '价格' }).tap()
    await expect.poll(names).toEqual([...order])
  }
  await tick(list, '粥')
  await tick(list, '汤')
  await shows(list, '已选2道菜')
  // No tick may still be on its way to the server when one of them is taken back.
  await expect.poll(() => list.locator('[aria-busy=true]').count()).toBe(0)
  await tick(list, '粥')
  await button(page, '确定').tap()
  await shows(list, '已选1道菜')
  await button(list, '完成').tap()

  await plan.getByText('汤', { exact: true }).tap()
  await button(screen(page, 'recipe/detailRecipe'), '删除').tap()
  await button(page, '确定').tap()
  // The recipe is deleted, but the dish stays in the plan.
  await shows(plan, '13:30添加汤')
  // Another device is faster.
  const [{ id }] = (await journey.call('listRecipePlan', { time: TODAY }, { token })).data
  await journey.call('deleteRecipePlan', { id }, { token })
  // The entry is already gone on the server. The screen must still end up with an empty lunch
  // instead of being stuck with the dish.
  await button(plan, '删除').tap()
  await button(page, '确定').tap()
  await plan.getByText('点击添加午餐计划').tap()
  await expect.poll(names).toEqual(['粥', '鱼'])
})

test("a screen doesn't count what isn't loaded, and its title doesn't move when it is", async () => {
  const { page } = await journey.signedIn()
  // Replaced as soon as the list is requested. The handler sets it in the same turn in which it
  // calls `done`, so after `await asked` it is the function that lets the request continue.
  let answer = () => {}
  const asked = new Promise<void>((done) => {
    void page.route('**/recipe/appList**', async (route) => {
      done()
      await new Promise<void>((resolve) => (answer = resolve))
      await route.continue()
    })
  })
  await page.goto('/pages/recipe/listRecipe')
  await asked
  const bar = screen(page, 'recipe/listRecipe').locator('.bar')
  // Compared as a whole, because `shows` would also accept a title followed by a count.
  expect(await textOf(bar)).toBe('我的菜谱')
  const { y } = (await bar.getByRole('heading').boundingBox())!
  answer()
  await shows(bar, '0道菜品')
  expect((await bar.getByRole('heading').boundingBox())!.y).toBe(y)
})

test('templates whose import got no reply are imported once, also together with others', async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  const templates = screen(page, 'recipe/listRecipeTemp')
  await page.goto('/pages/recipe/listRecipeTemp')
  const rows = templates.getByRole('checkbox')
  const importRows = async (count: number) => {
    await button(templates, `导入 (${count})`).tap()
    await button(page, '确定').tap()
  }
  await rows.nth(0).tap()
  await rows.nth(1).tap()
  // The templates are loaded again after that, but don't show what was imported.
  await page.route('**/recipe/appBatchUpdate', (route) => route.fetch().then(() => route.abort()), UNTIL_TOLD)
  const isLoadedAgain = page.waitForResponse('**/recipe/appTemplateList')
  await importRows(2)
  await page.locator('.toast', { hasText: '失败' }).waitFor()
  // Another row may only be ticked once the reload is over. The first two must still be ticked
  // then, as the next import counts 3.
  await isLoadedAgain
  await rows.nth(2).tap()
  await importRows(3)
  await templates.waitFor({ state: 'detached' })
  // Three and not five: the two from the unanswered import weren't created again.
  expect(await ask('listRecipe', {})).toHaveLength(3)
})

test('after a deletion, the next cards of the grid glide to their new places', async () => {
  const { page, token } = await journey.signedIn({ reducedMotion: 'no-preference' })
  for (const name of ['汤', '鱼', '粥']) await journey.call('updateRecipe', { name }, { token })
  await page.goto('/pages/recipe/listRecipe')
  // Wraps `animate` after the page has loaded, since a load would discard the change. The handle
  // keeps pointing to the array in the page, so it can be read once the cards have moved.
  const gliding = await page.evaluateHandle(() => {
    const cards: string[] = []
    const { animate } = Element.prototype
    Element.prototype.animate = function (...how) {
      // The mark at the end of the list moves, too.
      const [name] = this.textContent!.trim()
      // Counts only animations whose keyframes hold a list of `translate` values, under the first
      // character of the element's text, which is the whole name here.
      if (name && JSON.stringify(how[0]).includes('translate":["')) cards.push(name)
      return animate.apply(this, how)
    }
    return cards
  })
  const list = screen(page, 'recipe/listRecipe')
  const names = list.getByText(/^[汤鱼粥]$/)
  await names.nth(2).waitFor()
  const [, ...rest] = await names.allInnerTexts()
  await button(list, '删除').first().tap()
  await button(page, '确定').tap()
  await names.nth(2).waitFor({ state: 'detached' })
  // Each remaining card glides exactly once, in the order of the grid, and the deleted one
  // doesn't.
  expect(await gliding.jsonValue()).toEqual(rest)
})
