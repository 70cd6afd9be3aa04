import { expect, test } from 'vitest'
import { BLANK, type Shelf, readList, readProgress, withRecord, withoutRecord } from '.'
import { cgPercent, completionLabel, daysSince, formatNodeDate, statisticsOf, timeSplit } from './figures'

const now = new Date(1_770_000_000_000)

test('a record is only stored with the fields of its kind, and an edited one keeps its place and its other fields', () => {
  let shelf: Shelf = { games: [{ id: 'a', name: '旧', extra: 1, platforms: 'PC', createTime: 5 }, { id: 'b' }] }
  const [first] = readList(shelf, 'games')
  shelf = withRecord(shelf, 'otome', 'games', { ...first!, name: ' 新 ', price: '19.9元' }, now, 0.123)
  expect(shelf.games).toMatchObject([{ id: 'a', name: ' 新 ', price: 19.9, platforms: [], extra: 1, createTime: 5 }, { id: 'b' }])
  expect(shelf.games![0]).not.toHaveProperty('server')

  const [gone] = withRecord({}, 'mobile', 'games', { ...BLANK.games, id: 'gone', totalSpent: '1e999' }, now, 0.123).games!
  expect(gone).toMatchObject({ id: expect.stringMatching(/^mobile_1770000000000_[\da-z]{6}$/), totalSpent: 0, mainProgress: '第1章 第1节' })
})

test('a deleted game takes its records along, but a deleted character stays in the journal', () => {
  const shelf = {
    games: [{ id: 'a' }, { id: 'b' }],
    characters: [
      { id: 'c', gameId: 'a' },
      { id: 'd', gameId: 'b' },
    ],
    play_nodes: [{ id: 'n', gameId: 'a', charId: 'c' }],
  }
  const left = (id: string) =>
    Object.values(withoutRecord(shelf, id))
      .flatMap((rows) => rows.map((row) => row.id))
      .join('')
  expect([left('a'), left('c')]).toEqual(['bd', 'abdn'])
})

test.each([
  ['第12章 第3节', [12, 3]],
  ['第0章 第0节', [1, 1]],
  ['第3章 第5节（第6节）', [3, 6]],
  ['序章', [1, 1]],
])('%s is read as %j', (text, counters) => expect(readProgress(text)).toEqual(counters))

test('figures', () => {
  const routes = [180, 150].map((playDuration) => ({ ...BLANK.characters, playDuration }))
  const split = (playDuration: number) => timeSplit({ ...BLANK.games, playDuration, commonRouteDuration: 120 }, routes)
  expect([split(600), split(60)]).toMatchObject([
    { other: 150, total: 600 },
    { other: 0, total: 450 },
  ])

  const games = [7, 8, 8, 0].map((rating) => ({ ...BLANK.games, rating, totalSpent: rating && 0.1, status: rating > 7 ? '佛系' : '回坑' }))
  expect(statisticsOf('mobile', games)).toEqual({ 记录: 4, 在玩: 2, 均分: '7.7', 氪金: '¥0.3' })
  expect([7, 2, 0].map((cgTotal) => cgPercent({ cgCurrent: 3, cgTotal }))).toEqual([43, 100, 0])
  expect([0, 5, 20, 80].map((percent) => completionLabel('game', percent))).toEqual(['未开始', '起步中...', '刚刚开始', '快完成了！'])
  expect(['07:59', '08:01'].map((time) => daysSince('2026-03-01', new Date(`2026-03-01T${time}+08:00`)))).toEqual([0, 1])
  expect(['03-02', '02-28', '02-23', '02-22'].map((day) => formatNodeDate(`2026-${day}`, '2026-03-01'))).toEqual([
    '03-02',
    '昨天',
    '6天前',
    '02-22',
  ])
})
