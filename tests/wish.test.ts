import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { settled, topButton } from './reading'
import { doubleTap, longPress } from './touch'

const journey = useJourney()

test('a wish shows the right number of tasks as they are added, ticked, unticked and deleted', async () => {
  const { page, token } = await journey.signedIn()
  const call = async (name: Parameters<typeof journey.call>[0], data: object) => await journey.call(name, data, { token })
  const list = screen(page, 'wish/wishLists')
  const tasks = screen(page, 'wish/wishChildLists')
  await topButton(page, '愿望清单').tap()
  await topButton(list, '创建愿望清单').tap()
  await page.getByLabel('愿望名称').fill('看海 & 100%')
  await page.getByRole('radio', { name: '灰蓝' }).tap()
  await doubleTap(topButton(page, '保存愿望'))
  await list.getByText('共 1 个愿望').waitFor()
  await list.getByText('0/0').tap()

  const long = '长'.repeat(150)
  await topButton(tasks, '添加任务').tap()
  await page.getByLabel('任务名称').fill('订票')
  await page.getByLabel('备注说明').fill(long)
  await page.reload()
  await topButton(page, '保存任务').tap()
  await tasks.getByText('已完成 0/1 项').waitFor()
  const [{ id: pid, ...wish }] = (await call('listWish', {})).data
  expect(wish).toMatchObject({ name: '看海 & 100%', color: '#A8B8C4', finish: 0, all: 1 })
  await call('updateWishSub', { pid, name: '请假', status: 1 })
  await call('updateWishSub', { pid, name: '出发' })

  // If a tick is refused, the note stays, and a long description isn't cut.
  await tasks.getByRole('checkbox', { name: '订票' }).tap()
  await page.route(/wishSub\/appUpdate/, (route) => route.fulfill({ json: { code: 500, msg: '服务繁忙' } }), { times: 1 })
  await topButton(page, '确定').tap()
  await page.getByText('服务繁忙').waitFor()
  await topButton(page, '确定').tap()
  await tasks.getByText('已完成 2/3 项').waitFor()
  await tasks.getByText('67%').waitFor()
  await settled(tasks.getByRole('checkbox', { name: '订票' }), true)
  await tasks.getByRole('checkbox', { name: '订票' }).tap()
  await tasks.getByText('已完成 1/3 项').waitFor()
  const [ticket] = (await call('listWishSub', { pid })).data
  expect(ticket).toMatchObject({ name: '订票', remark: long, status: 0 })

  await tasks.getByRole('checkbox', { name: '出发' }).tap()
  await page.getByPlaceholder('写个简短的感想吧').fill('终于')
  await topButton(page, '确定').tap()
  await tasks.getByText('终于').waitFor()
  await settled(tasks.getByRole('checkbox', { name: '出发' }), true)
  // Another phone was faster, and has added a note.
  await call('updateWishSub', { id: ticket.id, remark: '靠窗的位子', status: 1 })
  await tasks.getByRole('checkbox', { name: '订票' }).tap()
  await topButton(page, '确定').tap()
  await tasks.getByText('靠窗的位子').waitFor()
  await longPress(tasks.getByText('订票'))
  await topButton(page, '删除').tap()
  await topButton(page, '确定').tap()
  await tasks.getByText('已完成 2/2 项').waitFor()
  await topButton(tasks, '返回').tap()
  await list.getByText('2/2').waitFor()
  expect(await list.locator('.summary-card strong').textContent()).toBe('1')

  await longPress(list.getByText('看海 & 100%'))
  await topButton(page, '删除').tap()
  await topButton(page, '确定').tap()
  await list.getByText('希望与奇迹，是存在的').waitFor()
  expect((await call('listWishSub', { pid })).msg).toBe('记录不存在')
})
