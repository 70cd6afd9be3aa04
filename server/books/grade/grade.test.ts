import { expect, onTestFinished, test } from 'vitest'
import type { OperationName } from '../../../model/operations'
import { openTestHouse } from '../../testHouse'

test('exams are listed by person and year, and are deleted with their person', async () => {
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
