import type { Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { screen, useJourney } from './journey'
import { button } from './reading'
import { longPress, swipe } from './touch'

const journey = useJourney()

test('a new user adds an item, marks it as reimbursed and undoes that, edits and deletes it', async () => {
  const { page } = await journey.signedIn()
  // The clock must run. If it is stopped, Vue only passes a touch to the innermost listener, and the pager misses it.
  await page.clock.setSystemTime('2026-03-05T10:00:00+08:00')
  await button(page, '记报销').tap()
  const list = screen(page, 'billReimbursement/billReimbursement')
  const shown = list.locator('.page-frame:not([inert])')
  const editor = screen(page, 'billReimbursement/addReimbursement')
  await button(list, '添加报销').tap()
  await editor.getByText('2026年03月05日').waitFor()
  await editor.getByRole('button', { name: '交通', pressed: true }).waitFor()
  await editor.getByLabel('报销金额').pressSequentially('12.505x')
  expect(await editor.getByLabel('报销金额').inputValue()).toBe('12.50')
  await editor.getByPlaceholder('添加备注').fill('A&B 100%')
  await button(editor, '添加报销').tap()

  await shown.getByText('¥12.50').first().waitFor()
  await shown.getByRole('checkbox').tap()
  await shown.getByText('0 笔待处理').waitFor()
  // For a moment after a row has left, a tap hits nothing.
  await page.locator('.phone:not(.moved)').waitFor()
  await swipe(button(shown, '2026'), { x: -280 })
  await shown.getByText('1 笔已完成').waitFor()
  await shown.getByRole('checkbox', { checked: true }).tap()
  await shown.getByText('暂无已报销记录').waitFor()
  await list.getByRole('tab', { name: '未报销' }).tap()

  await shown.getByText('A&B 100%').tap()
  await editor.getByText('编辑报销').waitFor()
  await page.reload()
  expect(await editor.getByPlaceholder('添加备注').inputValue()).toBe('A&B 100%')
  await button(editor, '餐饮').tap()
  await button(editor, '保存').tap()
  await longPress(shown.getByText('餐饮'))
  await page.getByText('删除记录').tap()
  await button(page, '确定').tap()
  await shown.getByText('¥0.00').waitFor()
})

test('a category is saved when its editor closes, even if that is slow or needs a second attempt, and a deleted one is no longer chosen', async () => {
  const { page } = await journey.signedIn()
  await page.goto('/pages/billReimbursement/addReimbursement')
  const editor = screen(page, 'billReimbursement/addReimbursement')
  const classes = screen(page, 'billReimbursement/listClass')
  const classEditor = screen(page, 'billReimbursement/addClass')
  await button(editor, '管理分类').tap()
  await button(classes, '添加').tap()
  await classEditor.getByPlaceholder('请输入分类名称').fill('培训')
  await classEditor.getByRole('radio', { name: '🎓' }).tap()
  // Until the reply arrives, the app has looked for texts that were left behind.
  const refuse = (route: Route) => void setTimeout(() => route.fulfill({ json: { code: 500, msg: '稍后再试' } }), 3000)
  await page.route('**/expenseType/appUpdate', refuse, { times: 1 })
  await button(classEditor, '返回').tap()
  await page.getByText('稍后再试，草稿已保留').waitFor()
  await classEditor.waitFor({ state: 'detached' })

  await button(classes, '添加').tap()
  await button(page, '恢复').tap()
  await page.route('**/expenseType/appUpdate', (route) => void setTimeout(() => route.continue(), 600))
  await button(classEditor, '返回').tap()
  await classes.getByText('培训').waitFor()
  await button(classes, '更多').first().tap()
  await button(page, '删除').tap()
  await button(page, '确定').tap()
  await classes.getByText('交通').waitFor({ state: 'detached' })
  await button(classes, '返回').tap()
  await editor.getByRole('button', { name: /🎓\s*培训/, pressed: true }).waitFor()
  expect(await editor.getByRole('button', { name: /培训/ }).count()).toBe(1)
})
