import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'
import { watchForMarks } from './secretMarks'

const journey = useJourney()

test('only its owner can see the number and password of a card, which is edited, pinned, copied and deleted', async () => {
  const { page, token } = await journey.signedIn()
  const placesWith = watchForMarks(journey, page)
  const [number, password] = ['6222 7391 5046 8273 915', 'zebraMark &%#密']
  const leaks = () => placesWith('zebraMark', '7391 5046', '7391+5046', '73915046')
  const stored = async () => (await journey.call('listBank', {}, { token })).data
  const [list, editor] = [screen(page, 'bankCard/listBankCard'), screen(page, 'bankCard/addBankCard')]
  const field = (name: string) => editor.getByPlaceholder(`请输入${name}`)
  const save = async () => {
    await button(editor, '保存').tap()
    await editor.waitFor({ state: 'detached' })
  }

  await button(page, '银行卡').tap()
  await list.getByText('还没有添加银行卡').waitFor()
  await button(list, '添加银行卡').tap()
  await button(editor, '保存').tap()
  await page.getByText('请输入卡号').waitFor()
  await field('卡号').pressSequentially('622-739x1')
  // The user inserts a missing digit, and typing continues after it.
  await field('卡号').evaluate((input: HTMLInputElement) => input.setSelectionRange(3, 3))
  await page.keyboard.type('2')
  expect(await field('卡号').evaluate((input: HTMLInputElement) => [input.value, input.selectionStart])).toEqual(['6222 7391', 4])
  await page.keyboard.press('End')
  await page.keyboard.type('504682739150')
  await field('银行名称').fill('openMark')
  await field('支付密码').fill(password)
  await editor.getByRole('radio', { name: '中国红' }).tap()
  // The draft has now been written, and only contains what isn't secret.
  await expect.poll(() => placesWith('openMark')).toEqual(['storage'])
  expect(await leaks()).toEqual([])
  await save()

  await list.getByText(number).tap()
  await editor.getByText('编辑银行卡').waitFor()
  expect(await leaks()).toEqual([])
  await page.reload()
  await expect.poll(() => field('卡号').inputValue()).toBe(number)
  expect(await field('支付密码').inputValue()).toBe(password)
  expect(await editor.getByRole('radio', { checked: true }).innerText()).toContain('中国红')
  await field('持卡人').fill('小明')
  await save()
  await shows(list, '持卡人小明')

  await journey.call('updateBank', { cardNumber: '1' }, { token })
  await button(list, '更多').tap()
  await button(page, '置顶').tap()
  await shows(list, '共2张银行卡openMark')
  expect((await stored())[0]).toMatchObject({ cardNumber: number, password, isTop: 1 })
  expect(await leaks()).toEqual([])
  expect(await placesWith('openMark')).toEqual(['folder'])
  await button(list, '更多').first().tap()
  await button(page, '复制卡号').tap()
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(number)

  await list.getByText('openMark').tap()
  await field('支付密码').fill('')
  await save()
  expect((await stored())[0].password).toBe('')
  await button(list, '更多').last().tap()
  await button(page, '删除').tap()
  await button(page, '确定').tap()
  await shows(list, '共1张银行卡')
})
