/*
 * Types, pastes and composes text in the fields of several screens, and checks what the field
 * shows and in places what the server has stored. pressSequentially sends one key after another,
 * while fill sets the whole value at once and stands for pasting, so a field has to cope with
 * both. compose() plays an input method, whose letters are in the field before a word is chosen.
 * Many steps start from the value that the step before has left, so their order matters.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { png } from './picking'
import { button } from './reading'
import { swipe } from './touch'

/* What all fields do with typed text. The rules for numbers have a table of cases in model/plainNumber.test.ts. */

const journey = useJourney()

/** Types with an input method. Without `chosen`, the word isn't finished. */
async function compose(field: Locator, letters: string, chosen?: string) {
  await field.tap()
  const keyboard = await field.page().context().newCDPSession(field.page())
  // The letters are in the field as an unfinished composition, with the cursor behind them.
  // insertText then replaces them with the chosen word, and without it the composition stays open.
  await keyboard.send('Input.imeSetComposition', { text: letters, selectionStart: letters.length, selectionEnd: letters.length })
  if (chosen) await keyboard.send('Input.insertText', { text: chosen })
}

test('a number is stored as it was meant, whether it is typed or pasted, and a code stays as it is', async () => {
  const { page, token } = await journey.signedIn()
  await page.goto('/pages/billReimbursement/addReimbursement')
  const amount = screen(page, 'billReimbursement/addReimbursement').getByLabel('报销金额')
  // A comma before two digits is a decimal point, but before three digits and a point it separates
  // thousands. Too many digits are cut and not rounded into another number: 12345678 keeps its
  // first seven.
  for (const [typed, shown] of [
    ['12,50', '12.50'],
    ['1,234.50', '1234.50'],
    ['12345678', '1234567'],
    ['12.345', '12.34'],
    ['abc5', '5'],
  ] as const) {
    await amount.fill('')
    await amount.pressSequentially(typed)
    expect(await amount.inputValue(), typed).toBe(shown)
    await amount.fill(typed)
    expect(await amount.inputValue(), `${typed}, pasted`).toBe(shown)
  }

  await amount.fill('')
  // After "1,234" the comma could separate thousands, and one more digit must not turn it into a
  // decimal point. Backspace then leaves 1234 and not 1.234.
  await amount.pressSequentially('1,2345')
  expect(await amount.inputValue()).toBe('12345')
  await amount.press('Backspace')
  expect(await amount.inputValue()).toBe('1234')

  await page.goto('/pages/space/addSpaceGoods')
  const goods = screen(page, 'space/addSpaceGoods')
  const price = goods.getByLabel('价格')
  const amountBox = goods.getByRole('textbox', { name: '数量' })
  // It shows what would be saved, also after one more digit.
  await amountBox.fill('')
  await amountBox.pressSequentially('12345678')
  expect(await amountBox.inputValue()).toBe('999999')
  await amountBox.fill('１２')
  // The cursor stays where the user corrects the number.
  await price.fill('1250')
  await price.press('ArrowLeft')
  await price.press('ArrowLeft')
  // The cursor is between 12 and 50. The comma becomes a point, and the 3 has to follow it
  // directly. With a cursor that jumped to the end, the result would be 12.503.
  await price.pressSequentially(',3')
  expect(await price.inputValue()).toBe('12.350')
  // Its first digits would be another number.
  await price.fill('123456789012')
  await page.getByText('最多10个字符，没有填入').waitFor()
  expect(await price.inputValue()).toBe('12.350')
  // Keys after a pasted price change what is left of it.
  await price.fill('￥1,234.50 元')
  await price.press('Backspace')
  await price.pressSequentially('6')
  expect(await price.inputValue()).toBe('1234.56')
  // The pasted text has 13 characters, but the number in it has 10, which is just within the
  // limit. The server gets 1234567.5.
  await price.fill('￥1,234,567.50')
  await goods.getByPlaceholder('请输入物品名称').fill('钟')
  await button(goods, '添加物品').tap()
  await goods.waitFor({ state: 'detached' })
  await expect.poll(async () => (await journey.call('listGoodsList', {}, { token })).data).toMatchObject([{ num: 12, price: 1234567.5 }])

  await page.goto('/pages/login/register')
  const code = screen(page, 'login/register').getByLabel('验证码')
  await code.fill('01,234')
  expect(await code.inputValue()).toBe('01,234')
  await page.goto('/pages/bankCard/addBankCard')
  const card = screen(page, 'bankCard/addBankCard').getByLabel('卡号', { exact: true })
  await compose(card, '622202123', '622202123')
  expect(await card.inputValue()).toBe('6222 0212 3')
})

test('where the number pad has a comma for decimals, three of them are no thousands', async () => {
  const { page } = await journey.signedIn({ locale: 'de-DE' })
  await page.goto('/pages/growth/addGrowth')
  const weight = screen(page, 'growth/addGrowth').getByLabel('体重 kg')
  // Typed on a German phone, the comma is a decimal point even before three digits. The pasted
  // 1,250 below is still read as thousands.
  await weight.pressSequentially('3,450')
  expect(await weight.inputValue()).toBe('3.450')
  await weight.fill('1,250')
  expect(await weight.inputValue()).toBe('1250')
})

test('a text that is cut at its limit says so, also if it was dictated', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/recipe/addRecipe')
  const tags = screen(page, 'recipe/addRecipe').getByLabel('标签')
  const told = page.getByText('最多100个字符，超出的部分没有填入')
  await tags.fill('辣'.repeat(101))
  await told.waitFor()
  await told.waitFor({ state: 'detached' })
  // 98 characters and the 4 of the chosen word make 102. The first message has to be gone by now,
  // or it would be taken for the second.
  await tags.fill('辣'.repeat(98))
  await compose(tags, 'xiafan', '下饭下酒')
  await told.waitFor()
})

test('a word that is still being composed is kept when its user goes back, leaves the app or pulls a sheet down', async () => {
  const { page, token } = await journey.signedIn()
  for (const field of ['标题', '正文']) {
    await page.goto('/pages/memo/addMemo?id=0')
    // The composition is still open when the page is left. The memo is saved without a question,
    // whereas the two screens further down have to ask.
    await compose(screen(page, 'memo/addMemo').getByLabel(field), 'maicai')
    await page.goBack()
    await screen(page, 'memo/addMemo').waitFor({ state: 'detached' })
  }
  const memos = async () => (await journey.call('listMemo', {}, { token })).data
  await expect.poll(memos).toMatchObject([{ title: '', content: '<p>maicai</p>' }, { title: 'maicai' }])

  await page.goto('/pages/website/addWebsite')
  await compose(screen(page, 'website/addWebsite').getByLabel('详细描述'), 'wangzhi')
  await page.goBack()
  const question = page.getByText('离开后，刚才填写的内容会丢失')
  await question.waitFor()

  await page.goto('/pages/recipe/materials')
  await button(screen(page, 'recipe/materials'), '添加主材').last().tap()
  const sheet = page.getByRole('dialog', { name: '新增主材' })
  await compose(sheet.getByPlaceholder('请输入主材名称'), 'yan')
  await swipe(sheet.getByRole('heading', { name: '新增主材' }), { y: 150, rest: 100 })
  await question.waitFor()
})

test('what is typed or pasted while a photo is selected goes on the line below it', async () => {
  const { page, token } = await journey.signedIn()
  const src = `data:image/png;base64,${png().buffer.toString('base64')}`
  const content = `<p>路上</p><img src="${src}" width="100%" style="aspect-ratio: 2 / 1"><p>到家</p>`
  const { data: id } = await journey.call('updateDiary', { content }, { token })
  await page.goto(`/pages/diary/addDiaryFinal?id=${id}`)
  const body = screen(page, 'diary/addDiaryFinal').getByRole('textbox', { name: '正文' })
  const photo = body.locator('img')
  await body.getByText('路上').tap()
  // Each text lands directly below the photo and pushes the earlier ones down, so the final list
  // is in reverse order. The last two rounds leave a single empty line, because the second one
  // finds it already there.
  for (const [text, write] of [
    ['a1', () => page.keyboard.type('a1')],
    ['😀', () => page.keyboard.insertText('😀')],
    ['你好', () => compose(photo, 'nihao', '你好')],
    ['贴上', () => page.evaluate(() => navigator.clipboard.writeText('贴上')).then(() => page.keyboard.press('ControlOrMeta+V'))],
    ['\n', () => page.keyboard.press('Shift+Enter')],
    ['\n', () => page.keyboard.press('Control+Enter')],
  ] as const) {
    await photo.tap()
    await write()
    await expect.poll(() => body.locator('img + p').allInnerTexts()).toEqual([text])
  }
  expect(await body.locator('p').allInnerTexts()).toEqual(['路上', '\n', '贴上', '你好', '😀', 'a1', '到家'])
})
