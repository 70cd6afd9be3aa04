import { afterAll, beforeAll, expect, test } from 'vitest'
import { mediaStats } from '../../../model/books/media'
import type { OperationName } from '../../../model/operations'
import { sql } from '../../store'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('each minute counts in one month, and the months add up to the year', async () => {
  const me = { token: t.account().token }
  const add = async (values: object) => (await t.call('updateVideo', { name: '片', status: 1, ...values }, me)).data
  await add({ duration: 120, watchDate: '2024-02-29', myScore: 5 })
  await add({ duration: 90, watchDate: '2024-02-10', status: 2 })
  const videoId = await add({ type: 1, duration: 45, totalEpisodes: 12, watchDate: '2024-01-31' })
  for (const time of ['2024-02-29', '2024-02-29', '2024-03-01', '2025-01-01'])
    await t.call('updateVideoLog', { id: '', videoId, time, duration: 30 }, me)

  const count = async (queryTime: string) => (await t.call('appCountVideo', { queryTime }, me)).data
  const figures = async (queryTime: string) => {
    const { totalCount, totalHours } = mediaStats(await count(queryTime))
    return `${totalCount} ${totalHours}`
  }
  expect(await Promise.all(['2024-01', '2024-02', '2024-03', '2024'].map(figures))).toEqual(['1 0.0', '2 3.0', '1 0.5', '2 3.5'])
  expect((await count('2024')).timeMap).toEqual({ '2024-02-29': 60, '2024-03-01': 30 })

  await t.call('deleteVideo', { id: videoId }, me)
  expect(await figures('2024')).toBe('1 2.0')
})

test('a film counts when it was watched, not when it was wished for, and again when it is watched again', async () => {
  const me = { token: t.account().token }
  const ask = async (name: OperationName, data: object) => (await t.call(name, data, me)).data
  const months = () =>
    Promise.all(
      ['2023-10', '2023-12', '2024-12'].map(async (queryTime) => {
        const { totalCount, totalHours } = mediaStats(await ask('appCountVideo', { queryTime }))
        return `${totalCount} ${totalHours}`
      }),
    )
  const id = await ask('updateVideo', { name: '雪落之前', duration: 120, status: 2, watchDate: '2023-10-01' })
  const log = await ask('updateVideoLog', { videoId: id, time: '2023-12-24', duration: 120, isEnd: 1 })
  expect(await months()).toEqual(['0 0.0', '1 2.0', '0 0.0'])
  t.house.store.run(sql`UPDATE "video" SET "marks" = NULL, "watchDate" = '2023-10-01' WHERE "id" = ${id}`)
  expect(await months()).toEqual(['0 0.0', '1 2.0', '0 0.0'])
  await ask('updateVideo', { id, watchDate: '2024-12-24' })
  expect(await months()).toEqual(['0 0.0', '1 2.0', '1 2.0'])
  await ask('updateVideo', { id, watchDate: '2023-12-24' })
  await ask('deleteVideoLog', { id: log })
  expect(await ask('detailsVideo', { id })).toMatchObject({ currentEpisode: null, status: 0 })
})

test.each([{ name: '' }, { duration: '1.5' }, { totalEpisodes: -1 }, { releaseYear: '去年' }, { type: 10 }])(
  '%j is refused',
  async (sent) => {
    expect((await t.call('updateVideo', { name: '片', ...sent }, { token: t.account().token })).code).toBe(500)
  },
)
