import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'
import { watchForMarks } from './secretMarks'

const journey = useJourney()

test('a login is saved in the category that is shown, found, revealed and copied, and its password is never stored anywhere else', async () => {
  const { page, token } = await journey.signedIn()
  const placesWith = watchForMarks(journey, page)
  const password = ' zebraMark&=%#密 '
  const type = (await journey.call('updateTypeCommon', { name: '工作', category: 'account' }, { token })).data
  await journey.call('addAccount', { name: '路由器', account: 'admin' }, { token })
  const [list, editor] = [screen(page, 'account/listAccount'), screen(page, 'account/addAccount')]

  await button(page, '账户密码').tap()
  await list.getByRole('tab', { name: '工作' }).tap()
  await list.getByText('还没有保存账户').waitFor()
  await button(list, '添加账户').last().tap()
  await editor.getByLabel('账户名称').fill('Mail & 邮箱')
  await editor.getByPlaceholder('手机号/邮箱/用户名').fill('ming')
  await editor.getByPlaceholder('请输入密码').tap()
  await page.evaluate(() => navigator.clipboard.writeText('x'.repeat(33)))
  await page.keyboard.press('Control+V')
  await page.getByText('最多32个字符').waitFor()
  await editor.getByPlaceholder('请输入密码').fill(password)
  await button(editor, '显示').tap()
  for (const name of ['手机号/邮箱/用户名', '请输入密码'])
    expect(await editor.getByPlaceholder(name).evaluate((input: HTMLElement) => [input.autocapitalize, input.spellcheck])).toEqual([
      'none',
      false,
    ])
  expect(await placesWith('zebraMark')).toEqual([])
  await button(editor, '添加账户').tap()
  await shows(list, '共1个账户')
  await shows(list, '密码••••••••')
  await button(list, '显示密码').tap()
  await shows(list, 'zebraMark')
  await button(list, '复制全部').tap()
  await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toBe(`账号：ming\n密码：${password}`)

  await list.getByText('Mail & 邮箱').tap()
  await editor.getByLabel('备注信息').fill('绑定了 PHONE')
  await editor.getByPlaceholder('请输入密码').fill('zebraMark2')
  await page.reload()
  await page.getByText('草稿里没有密码，请重新输入').waitFor()
  await expect.poll(() => editor.getByPlaceholder('请输入密码').inputValue()).toBe(password)
  expect(await placesWith('zebraMark')).toEqual([])
  await button(editor, '保存修改').tap()
  await shows(list, '共2个账户')
  expect((await journey.call('listAccount', { type }, { token })).data).toMatchObject([{ password, remark: '绑定了 PHONE' }])

  const search = list.getByPlaceholder('搜索账户名称、账号')
  await search.fill('zebraMark')
  await list.getByText('未找到相关账户').waitFor()
  await search.fill(' phone ')
  await shows(list, '共1个账户')
  await button(list, '更多').tap()
  await button(page, '置顶').tap()
  await shows(list, '邮箱置顶')
  expect(await placesWith('zebraMark')).toEqual([])
  await button(list, '更多').tap()
  await button(page, '删除').tap()
  await button(page, '确定').tap()
  await shows(list, '共0个账户')
})
