import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('moods are listed all together, by month and by week', async () => {
  const { token } = t.account()
  const days = ['2025-12-28', '2025-12-29', '2026-01-04', '2025-12-29']
  for (const [i, remark] of days.entries()) await t.call('updateMood', { selectedEmoji: String(401 + i), remark }, { token })
  const faces = async (name: 'listMood' | 'listMoodWeekList', data: object) =>
    (await t.call(name, data, { token })).data.map(({ selectedEmoji }: { selectedEmoji: number }) => selectedEmoji)
  expect(await faces('listMood', {})).toEqual([403, 402, 404, 401])
  expect(await faces('listMood', { params: { time: '2025-12' } })).toEqual([402, 404, 401])
  expect(await faces('listMoodWeekList', { reviewTime: '2026-01-01' })).toEqual([404, null, null, null, null, null, 403])
  expect((await t.call('updateMood', { remark: days[0] }, { token })).msg).toBe('请选择心情')
})
