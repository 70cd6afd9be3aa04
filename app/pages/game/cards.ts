import type { Character, Game, GameKind } from '@model/books/game'
import { daysSince, formatDuration, inRouteOrder, routeCounts, shortDuration, spentOn, timeSplit } from '@model/books/game/figures'
import { clock } from '@/shell/clock'
import type { Fact } from './Facts.vue'
import { daysText } from './forms'
import { LOVE_LEVELS, RECOMMENDS, ROUTE_COLOURS, SPEND_LEVELS, SUB_RATINGS, VERSIONS, statusColour } from './words'

/* What the cards of games and characters show for each kind of game. Empty values are left out. */

export interface Card {
  title: string
  /** Shown after the title, even if that is cut. */
  mark?: string
  line?: string
  facts: Fact[]
}
type OfGame<T> = Record<GameKind, (game: Game, characters: readonly Character[]) => T>

const joined = (...parts: (string | false | 0)[]) => parts.filter(Boolean).join(' · ')
const led = (lead: string, text: string) => text && lead + text
const tag = (text: string, colour?: string) => ({ text, colour })
const tags = (words: readonly string[]) => words.map((word) => tag(word))
const bar = (label: string, percent: number, colour?: string) => ({ label, value: `${percent}%`, percent, colour })
const rows = (values: Record<string, string>) => Object.entries(values).map(([label, value]) => ({ label, value }))

export const spentText = (game: Game) => (spentOn(game) ? `¥${spentOn(game)}` : '')
export const stateTags = (game: Game) => [tag(game.status, statusColour(game.status)), tag(game.recommend, RECOMMENDS[game.recommend])]
const otomeTags = (game: Game) => [tag(game.version, VERSIONS[game.version]), ...stateTags(game)]
const mobileTags = (game: Game) => [tag(game.server, 'blue'), ...stateTags(game), tag(game.spendLevel, SPEND_LEVELS[game.spendLevel])]

export const GAME_CARDS: OfGame<Card> = {
  otome(game, characters) {
    const { total, cleared } = routeCounts(characters)
    return {
      title: game.name,
      line: joined(game.artist, shortDuration(game.playDuration), spentText(game)),
      facts: [
        otomeTags(game),
        game.completion > 0 && bar('完成度', game.completion),
        joined(total && `${total}位角色`, cleared && `${cleared}已通关`),
        game.oneLiner && `“${game.oneLiner}”`,
      ],
    }
  },
  mobile: (game, { length }) => ({
    title: game.name,
    line: joined(game.mainProgress, shortDuration(game.playDuration), spentText(game)),
    facts: [
      mobileTags(game),
      game.mainCompletion > 0 && bar('主线', game.mainCompletion),
      joined(length && `${length}位关注`, game.startDate && `入坑 ${daysSince(game.startDate, clock.now())} 天`),
    ],
  }),
}

interface Detail {
  head: Card
  figures: Record<string, string | number>
  /** The cards before and after the characters. */
  before: Card[]
  after: Card[]
}

export const GAME_DETAILS: OfGame<Detail> = {
  otome(game, characters) {
    const { purchaseDate, startDate, clearDate } = game
    const [time, routes] = [timeSplit(game, characters), routeCounts(characters)]
    const share = (label: string, minutes: number, colour: string) => ({
      text: led(`${label} `, shortDuration(minutes)),
      colour,
      part: minutes,
    })
    const counted = (word: string, count: number) => tag(`${word} ${count}`, ROUTE_COLOURS[word])
    const shares = [share('共通线', time.common, '#F5A0B0'), share('角色线', time.routes, '#A0C0E8'), share('其他', time.other, '#D8CCE0')]
    const cleared = (100 * routes.cleared) / routes.total
    const begun = Math.max(0, routes.mean - cleared)
    const fills = [
      { part: cleared, colour: '#A0C0E8' },
      { part: begun, colour: '#88D0B0' },
      { part: 100 - cleared - begun, colour: 'transparent' },
    ]
    return {
      head: {
        title: game.name,
        line: joined(spentText(game), formatDuration(game.playDuration), game.artist),
        facts: [otomeTags(game), game.oneLiner && `“${game.oneLiner}”`],
      },
      figures: { 完成度: `${game.completion}%`, 角色攻略: `${routes.cleared}/${routes.total}`, 总耗时: shortDuration(time.total) || '0h' },
      before: [
        { title: '耗时构成', line: `合计 ${shortDuration(time.total)}`, facts: time.total ? [{ parts: shares }, shares] : [] },
        {
          title: '角色攻略进度',
          line: `${routes.mean}%`,
          facts: routes.total
            ? [{ parts: fills }, [counted('已通', routes.cleared), counted('进行中', routes.playing), counted('未攻略', routes.waiting)]]
            : [],
        },
        {
          title: '时间线',
          facts: [
            { label: '购入', value: purchaseDate },
            tags([daysText('吃灰', purchaseDate, startDate) || '']),
            { label: '开坑', value: startDate },
            tags([daysText('游玩', startDate, clearDate) || '']),
            { label: '通关', value: clearDate },
          ],
        },
      ],
      after: [
        {
          title: '评分',
          facts: game.rating
            ? [
                { figure: game.rating, unit: '/10' },
                ...SUB_RATINGS.map(
                  ({ field, label }) => game[field] > 0 && { label, value: `${game[field]}/5`, percent: game[field] * 20 },
                ),
              ]
            : [],
        },
        {
          title: '游戏信息',
          facts: [
            ...rows({
              购买金额: spentText(game),
              总游戏时长: formatDuration(game.playDuration),
              剧本: game.screenwriter,
              画师: game.artist,
            }),
            ...rows({ 发行商: game.publisher, CV阵容: game.cvCast, 攻略顺序: game.routeOrder }),
            tags(game.platforms),
            tags(game.genreTags),
          ],
        },
        { title: '详细感想', facts: [game.review] },
      ],
    }
  },
  mobile(game, characters) {
    const days = game.startDate && daysSince(game.startDate, clock.now())
    const [minutes, percent] = [game.playDuration, game.mainCompletion]
    return {
      head: { title: game.name, facts: [mobileTags({ ...game, recommend: '' })] },
      figures: {
        主线进度: `${percent}%`,
        关注角色: characters.length,
        累计时长: `${Math.floor(minutes / 60)}h`,
        累计氪金: `¥${game.totalSpent}`,
      },
      before: [
        {
          title: '📖 主线进度',
          line: game.mainProgress || '未开始',
          facts: [bar('', percent), game.startDate && `入坑日期：${game.startDate}${days ? `（已入坑 ${days} 天）` : ''}`],
        },
      ],
      after: [
        { title: '评分', facts: game.rating ? [{ figure: game.rating, unit: '/10' }, stateTags(game).slice(1)] : [] },
        {
          title: '游戏信息',
          facts: rows({
            'UID/好友码': game.uid,
            累计时长: formatDuration(minutes),
            活动进度: game.eventProgress,
            日常习惯: game.dailyHabit,
          }),
        },
        { title: '个人评价', facts: [game.review] },
      ],
    }
  },
}

const loved = ({ name, loveLevel }: Character) => ({ title: name, mark: LOVE_LEVELS[loveLevel] })
const route = ({ progress, endings }: Character) => [tag(progress, ROUTE_COLOURS[progress]), tag(endings.join(' '), '#E888A0')]
const followed = (one: Character) => [led('💕 ', one.favorProgress), led('🎴 ', one.pool), one.ownedCards]

/** How a character is shown in the detail of its game, and in the list of characters. */
export const CHARACTER_CARDS: Record<
  GameKind,
  Record<'detail' | 'list', (characters: readonly Character[]) => (Card & { id: string })[]>
> = {
  otome: {
    detail: (all) =>
      inRouteOrder(all).map((one) => ({
        id: one.id,
        ...loved(one),
        line: joined(one.routeOrder && `第${one.routeOrder}个攻略`, shortDuration(one.playDuration)),
        facts: [bar('', one.routeCompletion, ROUTE_COLOURS[one.progress]), route(one)],
      })),
    list: (all) =>
      all.map((one) => ({
        id: one.id,
        title: one.name,
        line: one.identity,
        facts: [[...route(one), ...tags(one.attributes)], one.review],
      })),
  },
  mobile: {
    detail: (all) => all.map((one) => ({ id: one.id, ...loved(one), facts: followed(one) })),
    list: (all) =>
      all.map((one) => ({
        id: one.id,
        ...loved(one),
        line: led('CV: ', one.cv),
        facts: [tags(one.attributes.slice(0, 4)), ...followed(one)],
      })),
  },
}
