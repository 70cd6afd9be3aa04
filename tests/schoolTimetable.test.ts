import { readFileSync } from 'node:fs'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useJourney } from './journey'
import { killablePhone, whenKept } from './killablePhone'
import { button, sheet, toasts } from './reading'
import { doubleTap, leaveApp } from './touch'

const journey = useJourney()

const block = (page: Page, name: string) => page.locator('.course', { hasText: name })
const closed = (page: Page) => expect.poll(() => page.getByRole('dialog').count()).toBe(0)

/** Expects these blocks, each with the start of the lesson beside it. */
const shows = (page: Page, ...blocks: string[]) =>
  expect
    .poll(() =>
      page.locator('.course').evaluateAll((blocks) =>
        blocks.map((block) => {
          const beside = [...document.querySelectorAll<HTMLElement>('.section')].find(
            (row) => row.offsetTop === (block as HTMLElement).offsetTop,
          )
          return `${block.querySelector('b')!.textContent} ${beside?.querySelector('small')!.textContent}`
        }),
      ),
    )
    .toEqual(blocks)

async function addCourse(page: Page, name: string, weeks?: string) {
  await page.getByPlaceholder('课程名字').fill(name)
  if (weeks) {
    await page.getByRole('button', { name: '周数' }).tap()
    await page.getByRole('tab', { name: weeks }).tap()
    await button(sheet(page, '选择周数'), '确定').tap()
  }
  await button(page, '添加').tap()
  await closed(page)
}
async function select(page: Page, ...cells: string[]) {
  for (const cell of cells) await button(page, cell).tap()
  await button(page, '添加课程').tap()
}
async function pick(opener: Locator, text: string) {
  await opener.tap()
  const wheel = opener
    .page()
    .getByRole('dialog')
    .filter({ has: opener.page().locator('.van-picker') })
  await wheel.getByText(text).tap()
  await button(wheel, '确定').tap()
  await wheel.waitFor({ state: 'detached' })
}

test('courses of odd and even weeks share a cell, no course moves when lessons are removed, and the export is a picture', async () => {
  const phone = killablePhone(journey, journey.account())
  let page = await phone.start('2025-09-30T09:00:00+08:00')
  await page.goto('/')
  let told = await toasts(page)
  await page.getByRole('button', { name: '课程表' }).tap()
  await select(page, '周一 第3节', '周一 第2节')
  await page.getByText('周一 第2-3节').waitFor()
  await addCourse(page, '高等数学', '单周')

  await button(page, '新增课程').tap()
  await page.getByText('点击选择星期和节次').tap()
  const time = sheet(page, '选择星期和节次范围')
  await pick(button(time, '第1节').first(), '第2节')
  await button(time, '确定').tap()
  await told('结束节次不能小于开始节次')
  await pick(button(time, '第1节'), '第3节')
  await button(time, '确定').tap()
  await addCourse(page, '物理实验', '双周')
  await shows(page, '高等数学 9:00')
  // From the week before the term, the user gets back to the first week.
  for (const way of ['上一周', '下一周']) await button(page, way).tap()
  await shows(page, '高等数学 9:00')
  await button(page, '下一周').tap()
  await page.getByText('10月').waitFor()
  await block(page, '物理实验').tap()
  expect(await page.getByPlaceholder('课程名字').inputValue()).toBe('物理实验')
  await page.getByPlaceholder('教室(选填)').fill('B201')
  await button(page, '保存').tap()
  await block(page, 'B201').waitFor()

  await button(page, '我的课表').tap()
  await button(page, '新增课表').tap()
  await page.getByPlaceholder('输入课表名称').fill('辅修')
  await doubleTap(button(page, '创建课表'))
  await closed(page)
  await select(page, '周五 第6节')
  await addCourse(page, '法语')

  await button(page, '课节设置').tap()
  const section = (n: number) => page.getByRole('group', { name: `第${n}节` })
  await button(section(2), '删除').tap()
  await told('该课节有课程，不能删除')
  await section(4).getByPlaceholder('结束时间').fill('')
  await button(section(1), '删除').tap()
  await section(1).getByPlaceholder('开始时间').fill('')
  await button(page, '保存设置').tap()
  await section(1).getByPlaceholder('开始时间').fill('9:05')
  await button(page, '保存设置').tap()
  await told('课节设置已保存')
  await button(page, '课节设置').tap()
  await section(2).getByPlaceholder('开始时间').fill('9:57')
  await whenKept(page, '9:57')
  await phone.kill()

  page = await phone.start('2025-10-02T09:00:00+08:00')
  await page.goto('/pages/schoolTimetable/listSchoolTimetable')
  told = await toasts(page)
  await button(page, '恢复').tap()
  await expect.poll(() => page.getByRole('group', { name: '第2节' }).getByPlaceholder('开始时间').inputValue()).toBe('9:57')
  await button(page, '保存设置').tap()
  await told('课节设置已保存')
  await shows(page, '高等数学 9:05')
  expect(await page.locator('.section').count()).toBe(8)
  const download = page.waitForEvent('download')
  await button(page, '导出').tap()
  const picture = readFileSync(await (await download).path())
  expect([picture.toString('latin1', 1, 4), picture.length > 20_000]).toEqual(['PNG', true])
  await told('已导出《我的课表》')
  await button(page, '我的课表').tap()
  await page.getByText('辅修').tap()
  await shows(page, '法语 15:20')
}, 120_000)

test('a timetable that was made in the week before the term can begin with the first week', async () => {
  let { page } = await journey.signedIn()
  const open = async (now: string) => {
    await page.clock.setFixedTime(now)
    await page.goto('/pages/schoolTimetable/listSchoolTimetable')
  }
  await open('2025-08-30T09:00:00+08:00')
  await button(page, '我的课表').waitFor()
  // The first tab stays open, because it may still be storing the timetable.
  page = await page.context().newPage()
  await open('2025-09-01T09:00:00+08:00')
  const header = page.locator('.week > div').first()
  await pick(header.getByText('第2周'), '第1周')
  await header.getByText('当前周').waitFor({ state: 'hidden' })
  await button(page, '我的课表').tap()
  await button(page, '编辑课表').tap()
  await pick(page.getByRole('button', { name: '当前周数： 第2周' }), '第1周')
  await button(page, '保存修改').tap()
  await header.getByText('当前周').waitFor()
  await header.getByText('第1周').waitFor()
})

test('the next week, opened on a Sunday, is the current one on Monday', async () => {
  const { page } = await journey.signedIn()
  await page.clock.setFixedTime('2025-09-07T21:00:00+08:00')
  await page.goto('/pages/schoolTimetable/listSchoolTimetable')
  await button(page, '下一周').tap()
  await page.getByText('第2周').waitFor()
  await leaveApp(page, () => page.clock.setFixedTime('2025-09-08T07:00:00+08:00'))
  await page.getByText('当前周').waitFor()
  await page.getByText('第2周').waitFor()
})

test('a refused write keeps the form, and new courses still have a timetable after the last one was deleted', async () => {
  const { page } = await journey.signedIn()
  const told = await toasts(page)
  await page.getByRole('button', { name: '课程表' }).tap()
  await select(page, '周二 第1节')
  await page.getByPlaceholder('课程名字').fill('语文')
  await page.evaluate(() => {
    const { put } = IDBObjectStore.prototype
    IDBObjectStore.prototype.put = function (value, key) {
      if (!String(key).includes('courses_')) return put.call(this, value, key)
      IDBObjectStore.prototype.put = put
      throw new Error('No room')
    }
  })
  await button(page, '添加').tap()
  await told('保存失败')
  await button(page, '添加').tap()
  await shows(page, '语文 8:10')

  await button(page, '我的课表').tap()
  await button(page, '编辑课表').tap()
  await button(page, '删除课表').tap()
  await button(page, '确定').tap()
  await shows(page)
  await select(page, '周三 第2节', '周四 第4节')
  await addCourse(page, '英语')
  await page.reload()
  await shows(page, '英语 9:00', '英语 11:05')
  await block(page, '英语').last().tap()
  await button(page, '删除').tap()
  await button(page, '确定').tap()
  await shows(page)
})
