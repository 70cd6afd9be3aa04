import { daysBetween } from '../../day'
import { average, fixed, sum } from '../../decimal'
import { durationText } from '../../duration'
import type { Character, Game, GameKind } from '.'

/** "1小时30分钟", or "" for 0. */
export const formatDuration = (minutes: number) => (minutes ? durationText(minutes * 60, 'minutes') : '')
/** "1h30m", or "" for 0. */
export const shortDuration = (minutes: number) => (minutes ? durationText(minutes * 60, 'letters') : '')

/** The days may be in any order. Undefined if one is missing. */
export const daysApart = (one: string, other: string) => (one && other ? Math.abs(daysBetween(one, other)) : undefined)
/** Counts from midnight in UTC, and counts the current day as a whole one. */
export const daysSince = (day: string, now: Date) => Math.ceil((+now - Date.parse(day)) / 86_400_000) || 0

const STAGES = {
  game: ['🎉 完美通关！', '快完成了！', '进行过半', '刚刚开始', '起步中...'],
  route: ['🎉 线路通关！', '快完成了', '进行过半', '刚开始', '起步中'],
  story: ['🎉 主线通关！', '快完成了', '进行过半', '刚开始', '起步中'],
}
export const completionLabel = (of: keyof typeof STAGES, percent: number) =>
  STAGES[of][[100, 80, 50, 20, 1].findIndex((least) => percent >= least)] ?? '未开始'

export const cgPercent = ({ cgCurrent, cgTotal }: Pick<Character, 'cgCurrent' | 'cgTotal'>) =>
  cgTotal > 0 ? Math.min(100, Math.round((100 * cgCurrent) / cgTotal)) : 0

/** The total is what the user has typed or the sum of the routes, whichever is larger. */
export function timeSplit(game: Game, characters: readonly Character[]) {
  const [common, routes] = [game.commonRouteDuration, sum(characters.map(({ playDuration }) => playDuration))]
  const total = Math.max(game.playDuration, common + routes)
  return { common, routes, added: common + routes, other: total - common - routes, total }
}

export function routeCounts(characters: readonly Character[]) {
  const count = (word: string) => characters.filter(({ progress }) => progress === word).length
  const mean = average(characters.map(({ routeCompletion }) => routeCompletion))
  return { total: characters.length, cleared: count('已通'), playing: count('进行中'), waiting: count('未攻略'), mean }
}
export const inRouteOrder = (characters: readonly Character[]) => characters.toSorted((a, b) => (a.routeOrder || 99) - (b.routeOrder || 99))

/** A game only has one of the two fields. */
export const spentOn = (game: Game) => game.price || game.totalSpent
export const completionOf = (game: Game) => game.completion || game.mainCompletion

export function statisticsOf(kind: GameKind, games: readonly Game[]): Record<string, string | number> {
  const count = (...words: string[]) => games.filter(({ status }) => words.includes(status)).length
  const spent = `¥${sum(games.map(spentOn))}`
  if (kind === 'otome') return { 收录: games.length, 在玩: count('在玩'), 通关: count('已通关'), 花费: spent }
  const ratings = games.flatMap(({ rating }) => rating || [])
  return { 记录: games.length, 在玩: count('在玩', '佛系'), 均分: ratings.length ? fixed(average(ratings, 1), 1) : '-', 氪金: spent }
}

/** All of them sort from high to low. */
export const ORDERS = [
  { text: '最新', key: (game: Game) => game.createTime },
  { text: '评分', key: (game: Game) => game.rating },
  { text: '花费', key: spentOn },
]

/** Recent days get a short word. All others, including future ones, are written as a date. */
export function formatNodeDate(date: string, today: string) {
  const ago = daysBetween(date, today)
  return ['今天', '昨天'][ago] ?? (ago > 0 && ago < 7 ? `${ago}天前` : date.slice(5))
}
