import { test } from 'vitest'
import { screen, useJourney } from './journey'
import { button, formRow, shows } from './reading'
import { longPress, swipe } from './touch'

const journey = useJourney()

test('gifts that were given and received are added up by year, book and person', async () => {
  const { page, token } = await journey.signedIn()
  await page.clock.setSystemTime('2024-01-01T09:00:00+08:00')
  const name = '王&小%雨'
  await journey.call('updateGift', { name, amount: 100, time: '2023-12-31' }, { token })
  await button(page, '份子钱').tap()
  const main = screen(page, 'portionMoney/listRedBag')
  const editor = screen(page, 'portionMoney/addPortionMoney')
  async function enter(amount: string) {
    await editor.getByLabel('姓名').fill(name)
    await editor.getByLabel('金额').fill(amount)
    await button(editor, '保存记录').tap()
  }

  await shows(main, '还没有送礼记录')
  await button(main, '记录送礼').tap()
  await enter('.')
  await page.getByText('请输入正确的金额').waitFor()
  await formRow(page, '日期').tap()
  await page.getByRole('dialog').getByText('2023年').tap()
  await button(page, '确定').tap()
  await enter('66.60')
  await shows(main, '总金额¥166.62023总笔数2')
  await button(main, '2023').tap()
  await page.getByRole('dialog').getByText('全部').tap()
  await button(page, '确定').tap()
  await shows(main, '总金额¥166.6全部总笔数2')

  await swipe(main.getByText('2023-12-31'), { x: -260 })
  await button(main, '添加礼簿').tap()
  await page.getByLabel('礼簿名称').fill('婚礼')
  await button(page, '创建礼簿').tap()
  await main.getByText('婚礼').tap()
  const book = screen(page, 'portionMoney/listPortionMoney')
  await button(book, '记录收礼').tap()
  await enter('500')
  await editor.waitFor({ state: 'detached' })
  await book.getByText('¥500').tap()
  await editor.getByLabel('姓名').waitFor()
  await page.reload()
  await enter('600')
  await book.getByText('¥600').waitFor()
  await button(book, '返回').tap()
  await shows(main, '共1笔¥600')

  await button(main, '统计').tap()
  const count = screen(page, 'portionMoney/count')
  await count.getByLabel('搜索姓名').fill('.')
  await shows(count, '未找到相关记录')
  await count.getByLabel('搜索姓名').fill('%')
  await shows(count, '3笔送出¥166.6收入¥600')
  await count.getByText('3 笔').tap()
  const person = screen(page, 'portionMoney/countDetail')
  await shows(person, '净收支+¥433.4')
  await shows(person, '累计送出¥166.6累计收入¥600')
  await shows(person, '2023年送出¥166.6/收入¥0')
  await longPress(person.getByText('+¥600'))
  await button(page.getByRole('dialog'), '删除').tap()
  await page.getByText('删除后该记录将无法恢复').waitFor()
  await button(page, '删除').last().tap()
  await shows(person, '净收支¥166.62笔0笔亏损')
})
