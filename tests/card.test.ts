import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, shows } from './reading'
import { watchForMarks } from './secretMarks'
import { doubleTap, swipe } from './touch'

const journey = useJourney()

test('the balance of a count card follows its records, and is back at its start when they are deleted', async () => {
  const { page, token } = await journey.signedIn()
  await journey.call('updateTypeCommon', { name: '餐饮', category: 'cardType' }, { token })
  const placesOf = watchForMarks(journey, page)
  await page.getByRole('button', { name: '记会员' }).tap()
  const [home, detail] = [screen(page, 'card/listCard'), screen(page, 'card/detailCard')]
  const [editor, log] = [screen(page, 'card/addCard'), screen(page, 'card/addCardLog')]
  await button(home, '添加卡片').tap()
  for (const [label, text] of Object.entries({ 卡名称: '游泳馆', 卡号: 'Marker8', 充值金额: '300', 总次数: '10', 剩余次数: '2' }))
    await editor.getByLabel(label).fill(text)
  await doubleTap(button(editor, '保存'))

  await button(home, '添加记录').tap()
  await log.getByRole('textbox', { name: '消费次数' }).fill('3')
  await button(log, '保存').tap()
  await page.getByText('剩余次数不足').waitFor()
  await page.reload()
  await button(log, '减少').tap()
  await button(log, '保存').tap()
  await shows(home, '剩余次数0')
  await shows(home, '消费笔数1')

  await swipe(home.getByText('累计消费').first(), { x: -260 })
  await home.getByRole('tab', { name: '餐饮', selected: true }).waitFor()
  await shows(home.locator('.page-frame:not([inert])'), '消费笔数0累计消费¥0暂无数据')
  await home.getByRole('tab', { name: '全部' }).tap()

  await home.getByText('游泳馆').tap()
  await button(detail, '编辑').tap()
  await log.getByRole('tab', { name: '充值' }).tap()
  await log.getByLabel('充值金额').fill('60')
  await button(log, '保存').tap()
  await shows(detail, '总次数12剩余次数4')
  await button(detail, '删除').tap()
  await button(page, '确定').tap()
  await shows(detail, '总次数10剩余次数2使用记录0条')
  await shows(detail, '卡号Marker8')
  expect(await placesOf('Marker8')).toEqual([])
})

test('a corrected price also corrects the balance, unless somebody has entered another one', async () => {
  const { page, token } = await journey.signedIn()
  const ask = journey.asking(token)
  const id = await ask('updateMemberCard', { name: '面包', category: 1, amount: 3000 })
  const editor = screen(page, 'card/addCard')
  for (const [typed, balance] of [
    [{ 充值金额: '300' }, 300],
    [{ 剩余金额: '250', 充值金额: '400' }, 250],
    [{ 充值金额: '500' }, 250],
  ] as const) {
    await page.goto(`/pages/card/addCard?id=${id}`)
    for (const [label, text] of Object.entries(typed)) await editor.getByLabel(label).fill(text)
    await button(editor, '保存').tap()
    await page.getByText('保存成功').waitFor()
    expect(await ask('listMemberCard')).toMatchObject([{ amount: Number(Object.values(typed).at(-1)), residueAmount: balance }])
  }
})

test('a subscription is renewed, and its password is never stored unencrypted and survives a reload of the editor', async () => {
  const SECRET = 'Marker7&word'
  const { page } = await journey.signedIn()
  await page.clock.install({ time: '2024-01-31T10:00:00+08:00' })
  const placesOf = watchForMarks(journey, page)
  const [home, detail] = [screen(page, 'card/listCard'), screen(page, 'card/detailXnCard')]
  const [editor, log, type] = [screen(page, 'card/addXnCard'), screen(page, 'card/addXnCardLog'), screen(page, 'card/addMemberType')]
  await page.goto('/pages/card/listCard')
  await home.getByRole('tab', { name: '虚拟' }).tap()
  await button(home, '添加订阅').tap()
  await editor.getByText('请选择会员类型').tap()
  await button(editor, '新增').tap()
  await type.getByLabel('类型名称').fill('播客')
  await type.getByText('所属分类').tap()
  await button(page, '确定').tap()
  await button(type, '保存').tap()
  await editor.getByRole('button', { name: /^会员类型.*播客/ }).waitFor()
  await editor.getByLabel('费用金额').fill('19.9')
  await editor.getByText('请选择开始时间').tap()
  await button(page, '确定').tap()
  await editor.getByPlaceholder('请输入账户密码').fill(SECRET)
  expect(await placesOf('Marker7')).toEqual([])
  await button(editor, '保存').tap()

  await home.getByText('2024-03-01').first().tap()
  await button(detail, '添加记录').tap()
  await shows(log, '开始时间*2024-03-02结束时间*2024-03-31')
  await button(log, '保存').tap()
  await shows(detail, '结束时间2024-03-31')

  await button(detail, '操作').tap()
  await button(page, '编辑订阅').tap()
  await editor.getByLabel('备注信息').fill('a&b=#')
  expect(await placesOf('Marker7')).toEqual([])
  await page.reload()
  await button(editor, '保存').tap()
  await shows(detail, '账户密码••••••••备注信息a&b=#')
  await button(detail, '显示密码').tap()
  await detail.getByText(SECRET).waitFor()
  await page.goBack()
  await shows(home, '累计金额¥39.80')
  // The screen stays open past the end of the month, and then shows the new month.
  const counted = page.waitForResponse('**/memberAccount/appShowCount*')
  await page.clock.fastForward('14:05:00')
  await counted
  expect(await placesOf('Marker7')).toEqual([])
})
