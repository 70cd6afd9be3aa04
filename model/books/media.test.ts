import { expect, test } from 'vitest'
import { type Video, filterList, getEstimatedDuration, progressPercent, rollUp } from './media'

const show = (values: Partial<Video>) => ({ name: '', director: '', leadActor: '', createTime: '', type: 1, ...values }) as Video

test.each<[Partial<Video>, number, number | undefined]>([
  [{ type: 0, duration: 120, totalEpisodes: 3 }, 120, undefined],
  [{ duration: 45, currentEpisode: 10 }, 450, undefined],
  [{ duration: 45, totalEpisodes: 8, currentEpisode: 5 }, 360, 63],
  [{ totalEpisodes: 8, currentEpisode: 10 }, 0, 100],
  [{ type: 4, duration: 90, totalEpisodes: 12 }, 1080, undefined],
])('%j is estimated at %i minutes, with progress %s', (values, minutes, percent) => {
  expect([getEstimatedDuration(show(values)), progressPercent(show(values))]).toEqual([minutes, percent])
})

test.each<[Partial<Video>, number, object]>([
  [{ status: 2 }, 0, { status: 0, currentEpisode: 3 }],
  [{ status: 3, currentEpisode: 10 }, 0, { status: 3, currentEpisode: 3 }],
  [{ status: 3, type: 0 }, 1, { status: 1 }],
])('an entry moves %j on', (values, isEnd, changes) => expect(rollUp(show(values), { episode: 3, isEnd })).toEqual(changes))

test('filters combine, the search is literal, and unrated shows sort last', () => {
  const shows = [
    show({ id: 1, director: 'ann', status: 1, myScore: 0, createTime: '2024' }),
    show({ id: 2, name: 'a.b', status: 1, myScore: 4, createTime: '2025' }),
    show({ id: 3, status: 0, myScore: 5, createTime: '2023' }),
  ]
  const ids = (filter = {}) =>
    filterList(shows, { search: '', status: -1, type: -1, myScore: -1, bestFirst: false, ...filter }).map(({ id }) => id)
  expect([ids(), ids({ bestFirst: true })]).toEqual([
    [2, 1, 3],
    [3, 2, 1],
  ])
  expect([ids({ search: 'AN' }), ids({ search: '.' }), ids({ status: 0 }), ids({ status: 1, myScore: 5 })]).toEqual([[1], [2], [3], []])
})
