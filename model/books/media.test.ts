import { expect, test } from 'vitest'
import { type Fact, follow } from '../progress'
import { type Video, type VideoLog, filterList, getEstimatedDuration, progressPercent, watching } from './media'

const show = (values: Partial<Video>) => ({ name: '', director: '', leadActor: '', createTime: '', type: 1, ...values }) as Video

test.each<[Partial<Video>, number, number | undefined]>([
  [{ type: 0, duration: 120, totalEpisodes: 3 }, 120, undefined],
  [{ duration: 45, currentEpisode: 10 }, 450, undefined],
  [{ duration: 45, totalEpisodes: 8, currentEpisode: 5 }, 360, 63],
  [{ totalEpisodes: 8, currentEpisode: 10 }, 0, 100],
  [{ type: 4, duration: 90, totalEpisodes: 12 }, 1080, undefined],
])('the duration of %j is estimated at %i minutes, with a progress of %s', (values, minutes, percent) => {
  expect([getEstimatedDuration(show(values)), progressPercent(show(values))]).toEqual([minutes, percent])
})

const entry = (time: string, episode: number, isEnd: 0 | 1 = 0) => ({ time, episode, isEnd, createTime: `${time} 20:00:00` }) as VideoLog
const wished = { at: '', status: 2, place: 0, day: '2023-10-01' }
const begun = { ...wished, status: 0, place: 10 }
const byHand = { at: '2024-02-02 12:00:00', place: 10, status: 3 }

test.each<[string, Fact[], VideoLog[], object]>([
  ['a first entry starts it', [wished], [entry('2024-02-01', 3)], { status: 0, place: 3, day: '2024-02-01' }],
  ['an earlier entry that was forgotten no longer moves it back', [wished], [entry('2024-02-03', 8), entry('2024-02-01', 3)], { place: 8 }],
  ['for the same day, the last entry is used', [wished], [entry('2024-02-01', 8), entry('2024-02-01', 7)], { place: 7 }],
  ['a value that was set by hand replaces earlier entries', [wished, byHand], [entry('2024-02-01', 3, 1)], { status: 3, place: 10 }],
  ['and later entries continue from there', [wished, byHand], [entry('2024-02-03', 4, 1)], { status: 1, place: 4, day: '2024-02-03' }],
  ['an entry from before the show was added never moves it back before its first place', [begun], [entry('2023-12-01', 3)], { place: 10 }],
  ['but it can move it forward', [begun], [entry('2023-12-01', 11), entry('2023-11-30', 3)], { place: 11 }],
  ['and a later one starts it again', [begun], [entry('2024-02-01', 1)], { place: 1 }],
])('%s', (_, facts, logs, standing) => {
  expect(follow(watching, show({ createTime: '2024-01-01 08:00:00', facts }), logs)).toMatchObject(standing)
})

test('filters can be combined, the search is literal, and unrated shows come last', () => {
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
