import { expect, onTestFinished, test } from 'vitest'
import { entriesOf } from '../../../model/books/grade'
import type { OperationName } from '../../../model/operations'
import { openTestHouse } from '../../testHouse'

test('exams are listed by person and by years, and go with their person', async () => {
  const t = await openTestHouse()
  onTestFinished(() => t.close())
  const { token } = t.account()
  const call = (name: OperationName, data = {}) => t.call(name, data, { token })
  const names = async (data: object) => (await call('listGrade', data)).data.map(({ name }: { name: string }) => name)
  const personId = (await call('updateGradePerson', { name: '小雨' })).data
  await call('updateGrade', { name: '我的', time: '2024-06-01' })
  for (const time of ['2024-12-31', '2022-12-31', '2025-01-01', '2023-01-01']) await call('updateGrade', { personId, name: time, time })

  expect(await names({ personId })).toEqual(['2025-01-01', '2024-12-31', '2023-01-01', '2022-12-31'])
  expect(await names({ personId: String(personId), startYear: '2023', endYear: '2024' })).toEqual(['2023-01-01', '2024-12-31'])
  expect((await call('updateGrade', { name: '坏的', subjects: '[{"id":1,"name":"语文","grade":"优"}]' })).msg).toBe('科目成绩格式不正确')

  await call('deleteGradePerson', { id: personId })
  expect([await names({ personId }), await names({ personId: 0 })]).toEqual([[], ['我的']])
})

test('the subjects that two devices enter for one exam all stay, and count', async () => {
  const t = await openTestHouse()
  onTestFinished(() => t.close())
  const call = t.asking(t.account().token)
  const listed = (grades: object) =>
    JSON.stringify(Object.entries(grades).map(([name, grade], i) => ({ id: name.length + i, name, grade })))
  const [phone, desktop, was] = [{ 语文: '90', 数学: '80' }, { 语文: '91', 物理学: '70' }, { 语文: '90' }].map(listed)
  const id = await call('updateGrade', { name: '期末考试', subjects: was })
  for (const subjects of [phone, desktop]) await call('updateGrade', { id, subjects, score: 1, was: { subjects: was } })
  const { subjects, score } = await call('detailGrade', { id })
  expect([entriesOf(subjects).map(({ name, grade }) => name + grade), score]).toEqual([['语文91', '数学80', '物理学70'], 241])
})
