import { expect, test } from 'vitest'
import { totalOf } from '../model/books/grade'
import { screen, useJourney } from './journey'
import { pickFiles } from './picking'
import { button } from './reading'

const NOW = new Date('2024-06-20T09:00:00+08:00')
const journey = useJourney({ clock: () => NOW })

async function begin() {
  const { page, token } = await journey.signedIn()
  await page.clock.install({ time: NOW })
  const ask = journey.asking(token)
  return {
    page,
    ask,
    list: screen(page, 'grade/listGrade'),
    editor: screen(page, 'grade/addGrade'),
    sheet: page.getByRole('dialog', { name: '科目成绩' }),
  }
}

test('a user without any subjects adds a first exam with a picture', async () => {
  const { page, ask, list, editor, sheet } = await begin()
  await page.goto('/pages/grade/listGrade')
  await button(list, '添加成绩').tap()
  await editor.getByLabel('考试名称').fill('期中')
  await button(editor, '保存成绩').tap()
  await page.getByText('请添加考试成绩').waitFor()
  await button(editor, '添加科目成绩').tap()
  await sheet.getByLabel('考试成绩').fill('58.1')
  await button(sheet, '选择科目 请选择').tap()
  const subjects = screen(page, 'common/listClass')
  await subjects.waitFor()
  await ask('updateTypeCommon', { name: '语文', category: '803' })
  await page.goBack()
  await button(sheet, '选择科目 语文').waitFor()
  expect(await sheet.getByLabel('考试成绩').inputValue()).toBe('58.1')
  await pickFiles(button(sheet, '上传图片'))
  await button(sheet, '移除').waitFor()
  await button(sheet, '确定').tap()
  await button(editor, '保存成绩').tap()
  await list.getByText('58.1分').waitFor()
  const [exam] = await ask('listGrade')
  expect(exam).toMatchObject({ name: '期中', time: '2024-06-20', personId: 0, score: 58.1 })
  expect(JSON.parse(exam.subjects)).toMatchObject([{ name: '语文', grade: '58.1', image: expect.stringMatching(/^\//) }])
})

test('two persons have separate charts, and an edited exam keeps its person and subjects', async () => {
  const { page, ask, list, editor, sheet } = await begin()
  function add(personId: number, name: string, time: string, grades: Record<string, string>) {
    const subjects = Object.entries(grades).map(([name, grade], i) => ({ id: 900 + i, name, grade }))
    return ask('updateGrade', { personId, name, time, subjects, score: totalOf(subjects) })
  }
  const chart = (name: string) => page.getByRole('img', { name })
  async function textsOf(name: string) {
    await chart(name).scrollIntoViewIfNeeded()
    return chart(name).locator('text').allTextContents()
  }
  const drawn = (name: string) => expect.poll(() => textsOf(name), { timeout: 20_000 })
  await add(0, '考研', '2024-01-05', { 政治: '70', 英语: '80', 专业: '120' })
  await page.goto('/pages/grade/listGrade')
  await button(list, '详情').tap()
  await drawn('能力雷达图').toEqual(expect.arrayContaining(['政治', '英语', '专业']))
  await page.goBack()
  await button(list, '成绩统计').tap()
  await drawn('专业成绩趋势').toContain('120')
  await page.goBack()

  await button(list, '人员管理').tap()
  await button(page, '添加人员').tap()
  await page.getByPlaceholder('请输入姓名').fill(' 小雨 ')
  await button(page, '确认添加').tap()
  await page.getByText('共 1 位成员').waitFor()
  const [{ id: personId }] = await ask('listGradePerson')
  await add(personId, '期末', '2024-06-01', { 语文: '75', 数学: '60.2', 科学: '90' })
  await add(personId, '期中', '2024-04-01', { 语文: '70' })
  const listed = page.waitForResponse('**/grade/appList')
  await button(screen(page, 'grade/person'), '返回').tap()
  await listed
  await button(list, '我自己').tap()
  await button(page, '小雨').tap()
  await list.getByText('期末').tap()
  await drawn('能力雷达图').toEqual(expect.arrayContaining(['语文', '数学', '科学']))

  // None of these subjects is in the list of subjects any more.
  await button(page, '编辑成绩').tap()
  await editor.getByText('科学', { exact: true }).tap()
  await sheet.waitFor()
  await page.reload()
  await sheet.getByLabel('考试成绩').fill('58.1')
  await button(sheet, '确定').tap()
  await button(editor, '保存成绩').tap()
  await editor.waitFor({ state: 'detached' })
  await screen(page, 'grade/gradeDetail').getByText('193.3').waitFor()
  expect((await ask('listGrade', { personId }))[0].subjects).toContain('"科学"')

  await page.goto('/pages/grade/listGrade')
  await button(list, '成绩统计').tap()
  await expect.poll(() => screen(page, 'grade/countGrade').locator('dd').allInnerTexts(), { timeout: 20_000 }).toEqual(['3', '4', '66'])
  await drawn('语文成绩趋势').toEqual(expect.arrayContaining(['期中', '期末']))
  await page.goBack()

  await button(list, '人员管理').tap()
  await button(screen(page, 'grade/person'), '删除').tap()
  await button(page, '确定').tap()
  await page.getByText('暂无人员记录').waitFor()
  await button(screen(page, 'grade/person'), '返回').tap()
  await list.getByText('考研').waitFor()
  await button(list, '我自己').waitFor()

  // This exam is for a person who has been deleted, so the user is asked whose it is.
  const subjects = JSON.stringify([{ id: 1, name: '语文', grade: '88' }])
  await page.goto(`/pages/grade/addGrade?${new URLSearchParams({ personId: String(personId), subjects })}`)
  await editor.getByLabel('考试名称').fill('模拟考')
  await button(editor, '保存成绩').tap()
  await page.getByText('该成员已在别处删除，成绩属于谁？').waitFor()
  await button(page, '确定').tap()
  await editor.waitFor({ state: 'detached' })
  expect(await ask('listGrade', { personId: 0 })).toMatchObject([{ name: '模拟考' }, {}])
})
