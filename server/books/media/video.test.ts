import { afterAll, beforeAll, expect, test } from 'vitest'
import { mediaStats } from '../../../model/books/media'
import type { OperationName } from '../../../model/operations'
import { sql, within } from '../../store'
import { type TestHouse, openTestHouse } from '../../testHouse'
import book from '.'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

test('each minute is counted in one month, and the months add up to the year', async () => {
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
  expect((await count('2024')).timeMap).toEqual({ '2024-01-31': 0, '2024-02-29': 180, '2024-03-01': 30 })

  await t.call('deleteVideo', { id: videoId }, me)
  expect(await figures('2024')).toBe('1 2.0')
})

function viewer() {
  const me = { token: t.account().token }
  const ask = async (name: OperationName, data: object) => (await t.call(name, data, me)).data
  return {
    ask,
    add: (values: object) => ask('updateVideo', { name: '雪落之前', duration: 120, ...values }),
    see: (videoId: number, time: string, values = {}) => ask('updateVideoLog', { videoId, time, duration: 120, ...values }),
    /** The number of shows and the hours. */
    periods: (...periods: string[]) =>
      Promise.all(
        periods.map(async (queryTime) => {
          const { totalCount, totalHours } = mediaStats(await ask('appCountVideo', { queryTime }))
          return `${totalCount} ${totalHours}`
        }),
      ),
  }
}

test("each viewing is counted on its own day, and a show that is only wanted isn't counted", async () => {
  const { ask, add, see, periods } = viewer()
  const wish = await add({ status: 2, watchDate: '2023-10-01' })
  const log = await see(wish, '2023-12-24', { isEnd: 1 })
  expect(await periods('2023-10', '2023-12', '2024-03')).toEqual(['0 0.0', '1 2.0', '0 0.0'])
  // It was watched again, and the user only sets the date: first a wrong one, then the right one.
  await ask('updateVideo', { id: wish, watchDate: '2024-02-24' })
  await ask('updateVideo', { id: wish, watchDate: '2024-03-24' })
  expect(await periods('2023-12', '2024-02', '2024-03')).toEqual(['1 2.0', '0 0.0', '1 2.0'])
  await ask('updateVideo', { id: wish, watchDate: '2023-12-24' })
  await ask('deleteVideoLog', { id: log })

  const marked = await add({ status: 1, watchDate: '2025-01-10' })
  await see(marked, '2025-03-05')
  expect(await periods('2025-01', '2025-03', '2025')).toEqual(['1 2.0', '1 2.0', '1 4.0'])
  await see(marked, '2025-01-10')
  expect(await periods('2025-01')).toEqual(['1 2.0'])
  // One film and one play were marked on the day after they were seen, and others got their entry on the day after they were marked.
  for (const type of [0, 7]) {
    await see(await add({ type, status: 1, watchDate: '2026-02-01' }), '2026-01-31')
    await see(await add({ type, status: 1, watchDate: '2026-01-31' }), '2026-02-01')
  }
  expect(await periods('2026-01', '2026-02')).toEqual(['2 4.0', '2 4.0'])
  // What is only a thought about the film leaves its minutes on their day.
  const film = await add({ status: 1, watchDate: '2026-05-31' })
  for (const time of ['2026-05-31', '2026-06-01']) await see(film, time, { duration: 0 })
  expect(await periods('2026-05', '2026-06')).toEqual(['1 2.0', '1 0.0'])
})

test('a series that is seen around New Year counts in December and in January, each in its own year', async () => {
  const { ask, add, see } = viewer()
  const series = await add({ type: 1, status: 0 })
  for (const time of ['2025-12-28', '2025-12-30', '2026-01-03']) await see(series, time)
  const monthOf = async (queryTime: string) => mediaStats(await ask('appCountVideo', { queryTime })).monthlyTrend.indexOf(1) + 1
  expect([await monthOf('2025'), await monthOf('2026')]).toEqual([12, 1])
})

test("a show that was marked as seen by mistake isn't counted after that is undone, unlike a second viewing", async () => {
  const { ask, add, see, periods } = viewer()
  t.at('2026-03-14 09:30:00')
  const [wish, again] = [await add({ status: 2, watchDate: '' }), await add({ status: 1, watchDate: '2026-03-14' })]
  await ask('updateVideo', { id: wish, status: 1, watchDate: '2026-03-14' })
  t.at('2026-04-02 09:30:00')
  await ask('updateVideo', { id: wish, status: 2 })
  await ask('updateVideo', { id: again, status: 0 })
  expect(await periods('2026-03')).toEqual(['1 2.0'])
  await see(again, '2026-04-02')
  await ask('updateVideo', { id: again, status: 3 })
  expect(await periods('2026-03', '2026-04')).toEqual(['1 2.0', '1 2.0'])
})

test('each season counts in its own month, whatever happens to the show later', async () => {
  const { ask, add, see, periods } = viewer()
  t.at('2026-03-31 20:00:00')
  const marked = { status: 1, watchDate: '2026-03-31' }
  const series = await add({ type: 1, duration: 45, totalEpisodes: 21, ...marked })
  const variety = await add({ type: 4, duration: 90, ...marked })
  // The user has mistyped the number, and notices it on the next day.
  t.at('2026-04-01 08:00:00')
  await ask('updateVideo', { id: series, totalEpisodes: 12 })
  expect(await periods('2026-03')).toEqual(['2 10.5'])
  await see(variety, '2026-04-01', { episode: 1, duration: 90 })
  t.at('2026-07-01 20:00:00')
  await ask('updateVideo', { id: series, totalEpisodes: 24, status: 0 })
  t.at('2026-07-30 20:00:00')
  await ask('updateVideo', { id: series, currentEpisode: 24, status: 1, watchDate: '2026-07-30' })
  expect(await periods('2026-03', '2026-04', '2026-07', '2026')).toEqual(['2 10.5', '1 1.5', '1 9.0', '2 21.0'])
  // From here on, it is seen again from the start.
  t.at('2026-08-01 20:00:00')
  await ask('updateVideo', { id: series, currentEpisode: 0, status: 0 })
  t.at('2026-09-30 20:00:00')
  await ask('updateVideo', { id: series, totalEpisodes: 36, status: 1, watchDate: '2026-09-30' })
  // The next season is logged, and the number corrected without marking the show again.
  await see(series, '2026-10-01', { episode: 37, duration: 45 })
  t.at('2026-10-02 20:00:00')
  await ask('updateVideo', { id: series, totalEpisodes: 48 })
  expect(await periods('2026-03', '2026-07', '2026-09', '2026-10')).toEqual(['2 10.5', '1 9.0', '1 27.0', '1 0.8'])
})

test('records of an earlier version stay the same, even after an edit', async () => {
  const { ask, add, see, periods } = viewer()
  const { store } = t.house
  const [film, series] = [await add({}), await add({ type: 1, totalEpisodes: 2 })]
  await see(film, '2025-03-05', { isEnd: 1 })
  await see(series, '2025-03-06', { episode: 1 })
  await see(series, '2025-03-07', { episode: 2 })
  // That version never changed a date, so each show still has the one that it was entered with.
  store.run(sql`UPDATE "video" SET "facts" = '[]', "status" = 1, "watchDate" = '2025-01-10' WHERE ${within(sql`"id"`, [film, series])}`)
  book.migrations['video.facts'](store)
  const stands = { status: 1, watchDate: '2025-01-10' }
  for (const edit of [{}, { comment: '好看' }]) {
    for (const id of [film, series]) {
      await ask('updateVideo', { id, ...edit })
      expect(await ask('detailsVideo', { id })).toMatchObject({ ...stands, currentEpisode: id === film ? null : 2 })
    }
    expect(await periods('2025-01', '2025-03', '2025')).toEqual(['2 0.0', '2 6.0', '2 6.0'])
  }
})

test('the current episode of a show is the one that was entered last, even if it is an earlier one', async () => {
  const { ask, add, see } = viewer()
  const id = await add({ type: 1, totalEpisodes: 12 })
  t.at('2026-03-14 20:00:00')
  for (const [time, episode, current] of [
    ['2026-03-14', 10, 10],
    ['2026-03-14', 3, 3],
    ['2026-03-13', 8, 3],
  ] as const) {
    await see(id, time, { episode })
    expect((await ask('detailsVideo', { id })).currentEpisode).toBe(current)
  }
})

test.each([{ name: '' }, { duration: '1.5' }, { totalEpisodes: -1 }, { releaseYear: '去年' }, { type: 10 }])(
  '%j is refused',
  async (sent) => {
    expect((await t.call('updateVideo', { name: '片', ...sent }, { token: t.account().token })).code).toBe(500)
  },
)
