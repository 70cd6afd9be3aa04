import type { Character, Game, GameKind, PlayNode } from '@model/books/game'
import { cgPercent, completionLabel, daysApart, formatDuration, timeSplit } from '@model/books/game/figures'
import { shownAs } from '@model/editable'
import { type Field, wordless } from '@model/fields'
import type { Fact } from './Facts.vue'
import { ENDINGS, LOVE_LEVELS, MOODS, NODE_TYPES, ROUTE_STATES, STATUSES, SUB_RATINGS, VERSIONS } from './words'

/* All forms of the book, as tables that `FormItems` draws. */

interface Option {
  value: string | number
  text: string
  emoji?: string
  colour?: string
}
export type Control =
  | { is: 'text'; placeholder: string; max?: number; lines?: number; required?: boolean }
  | { is: 'money' | 'date' | 'picture'; placeholder?: string; removable?: boolean }
  | { is: 'chips'; options: readonly Option[]; clearable?: boolean; scrolls?: boolean }
  | { is: 'duration'; quickHours: number[] }
  | { is: 'stars'; count: number }
  | { is: 'percent' | 'count' | 'chapter' | 'facts' }

export type Item<R> = Control & {
  label: string
  field?: keyof R & string
  /** Calculated from the form and shown below the control. An item that only has facts is hidden if there are none. */
  facts?: (form: R, characters: readonly Character[]) => Fact[]
}
export type Form<R> = Record<string, Item<R>[]>
function fieldOf(item: Item<never>) {
  if (item.is === 'picture') return wordless(shownAs(item.label))
  return shownAs(item.label, item.is === 'chips' ? (chosen) => item.options.find(({ value }) => value === chosen)?.text ?? '' : undefined)
}
/** The fields that the form shows. All others can't be changed. */
export const fieldsIn = <R>(items: readonly Item<R>[]) =>
  Object.fromEntries(items.flatMap((item) => (item.field ? [[item.field, fieldOf(item as Item<never>)]] : []))) as Record<
    keyof R & string,
    Field
  >

const plain = (words: string | string[]) => (Array.isArray(words) ? words : words.split(' ')).map((value) => ({ value, text: value }))
const coloured = (colours: Record<string, string>) => Object.entries(colours).map(([value, colour]) => ({ value, text: value, colour }))
const pictured = (emoji: Record<string, string>) => Object.entries(emoji).map(([value, emoji]) => ({ value, text: value, emoji }))

const text = <F>(field: F, label: string, placeholder: string, lines = 1) => ({ is: 'text' as const, field, label, placeholder, lines })
const date = <F>(field: F, label: string, placeholder?: string) => ({ is: 'date' as const, field, label, placeholder })
const chips = <F>(field: F, label: string, options: readonly Option[]) => ({ is: 'chips' as const, field, label, options })
const stars = <F>(field: F, label: string, count: number) => ({ is: 'stars' as const, field, label, count })
const duration = <F extends string>(field: F, label: string, quickHours: number[], lead: string) => ({
  is: 'duration' as const,
  field,
  label,
  quickHours,
  facts: (form: Record<F, number>) => [form[field] > 0 && `${lead} ${formatDuration(form[field])}`],
})
const percent = <F extends string>(field: F, label: string, of: Parameters<typeof completionLabel>[0]) => ({
  is: 'percent' as const,
  field,
  label,
  facts: (form: Record<F, number>) => [completionLabel(of, form[field])],
})
export function daysText(lead: string, one: string, other: string) {
  const days = daysApart(one, other)
  return days !== undefined && `${lead} ${days} 天`
}

const ROUTE_HOURS = [1, 2, 3, 5, 8, 10]
const coverAndName: Item<Game>[] = [
  { is: 'picture', field: 'coverUrl', label: '封面图', placeholder: '添加封面' },
  { ...text('name' as const, '游戏名称', '请输入游戏名称'), max: 50, required: true },
]

function timeSummary(game: Game, characters: readonly Character[]): Fact[] {
  const { common, routes, added } = timeSplit(game, characters)
  if (!added) return []
  const typed = game.playDuration !== added && formatDuration(game.playDuration)
  return [
    { label: '共通线', value: formatDuration(common) },
    { label: '角色线合计', value: formatDuration(routes) },
    { label: '自动累计', value: formatDuration(added) },
    typed && `💡 手动填写总时长(${typed})与自动累计不同，详情页将取两者较大值`,
  ]
}

export const GAME_FORMS: Record<GameKind, Form<Game>> = {
  otome: {
    基本信息: [
      ...coverAndName,
      { is: 'money', field: 'price', label: '购买金额', placeholder: '请输入金额' },
      chips('version', '版本', plain(Object.keys(VERSIONS))),
      chips('platforms', '平台', plain('NS PSV PC iOS Android')),
      chips('status', '游戏状态', plain(STATUSES.otome)),
    ],
    时间与进度: [
      date('purchaseDate', '购入日期'),
      date('startDate', '开坑日期'),
      date('clearDate', '通关日期'),
      {
        is: 'facts',
        label: '📅 时间线',
        facts: ({ purchaseDate, startDate, clearDate }) => [
          daysText('吃灰', purchaseDate, startDate),
          daysText('游玩', startDate, clearDate),
          daysText('从购入到通关', purchaseDate, clearDate),
        ],
      },
      duration('playDuration', '游戏总时长', [5, 10, 15, 20, 30, 50], '共'),
      duration('commonRouteDuration', '共通线耗时', ROUTE_HOURS, '共通线'),
      { is: 'facts', label: '⏱️ 时长汇总', facts: timeSummary },
      percent('completion', '总完成度', 'game'),
    ],
    制作信息: [
      text('screenwriter', '剧本', '剧本作者'),
      text('artist', '画师', '画师名称'),
      text('publisher', '供应商/发行商', '发行商名称'),
      text('cvCast', 'CV阵容', '如：林一舟、苏晚...', 2),
      chips('genreTags', '游戏类型标签', plain('校园 和风 奇幻 近代 宫廷 末世 事件簿 吸血鬼 穿越 军事 童话 偶像 音乐 科幻')),
    ],
    个人评价: [
      stars('rating', '总评分 (1-10)', 10),
      { is: 'facts', label: '分项评分' },
      ...SUB_RATINGS.map(({ field, label, emoji }) => stars(field, `${emoji} ${label}`, 5)),
      chips('recommend', '推荐度', coloured({ 强推: '#E91E63', 推荐: '#27AE60', 一般: '#E67E48', 不推荐: '#7F8C8D', 踩雷: '#C0392B' })),
      text('routeOrder', '推荐攻略顺序', '如：A→B→C→真相线'),
      text('oneLiner', '一句话安利 💕', '用一句话安利这个游戏'),
      { ...text('review' as const, '详细感想', '写下你的感受...', 3), max: 1000 },
    ],
  },
  mobile: {
    基本信息: [
      ...coverAndName,
      chips('server', '服区', plain('国服 日服 台服 韩服 国际服')),
      chips('status', '游戏状态', plain(STATUSES.mobile)),
      date('startDate', '入坑日期', '请选择入坑日期'),
      text('uid', 'UID / 好友码', '方便记录和查找'),
    ],
    进度信息: [
      { is: 'chapter', field: 'mainProgress', label: '主线进度' },
      percent('mainCompletion', '主线完成度', 'story'),
      text('eventProgress', '活动进度', '当前活动进度'),
      chips('dailyHabit', '日常完成情况', plain('每日必做 偶尔做 佛系 不做了')),
      duration('playDuration', '累计游玩时长', [10, 50, 100, 200, 500], '累计'),
    ],
    氪金记录: [
      { is: 'money', field: 'totalSpent', label: '累计氪金（元）', placeholder: '0' },
      chips('spendLevel', '氪金等级', coloured({ 白嫖: '#27AE60', 月卡党: '#4A90D9', 小氪: '#E6A500', 中氪: '#E67E48', 重氪: '#C0392B' })),
    ],
    个人评价: [
      stars('rating', '评分 (1-10)', 10),
      chips('recommend', '是否推荐', coloured({ 强推: '#E91E63', 推荐: '#27AE60', 一般: '#4A90D9', 不推荐: '#7F8C8D' })),
      text('review', '个人评价', '写下你的感受...', 3),
    ],
  },
}

const who: Item<Character>[] = [
  { ...text('name' as const, '角色名', '请输入角色名'), required: true },
  text('cv', 'CV', '声优名称'),
  chips('attributes', '角色属性（可多选）', plain('温柔 傲娇 腹黑 病娇 年上 年下 霸道 忠犬 毒舌 天然 鬼畜 弟系 兄系 幼驯染 执着 禁欲')),
]
const feelings = (levels: number): Item<Character>[] => [
  chips('loveLevel', '喜爱程度', pictured(LOVE_LEVELS).slice(0, levels)),
  text('bestScene', '心动名场面 💗', '记录最心动的剧情瞬间...', 2),
  text('review', '角色简评', '写下对这个角色的评价...', 2),
]

function cgFacts(character: Character): Fact[] {
  const percent = cgPercent(character)
  const label = percent === 100 ? '🎉 全收集！' : percent >= 50 ? '继续加油~' : '开始收集吧'
  return [character.cgTotal > 0 && { label, value: `${percent}%`, percent }]
}

export const CHARACTER_FORMS: Record<GameKind, Form<Character>> = {
  otome: {
    角色信息: [...who, text('identity', '身份设定', '如：骑士团长、学生会长...')],
    攻略进度与耗时: [
      chips('progress', '攻略状态', pictured(ROUTE_STATES)),
      percent('routeCompletion', '线路完成度', 'route'),
      duration('playDuration', '🕐 线路耗时', ROUTE_HOURS, '此线路共'),
      date('startDate', '开始攻略日期'),
      { ...date('clearDate' as const, '通关日期'), facts: ({ startDate, clearDate }) => [daysText('📅 攻略用时', startDate, clearDate)] },
      {
        ...chips('endings' as const, '结局收集', pictured(ENDINGS)),
        facts: ({ endings: { length } }) => [length > 0 && { label: '', value: `${length}/6 已收集`, percent: (length / 6) * 100 }],
      },
      { is: 'facts', label: 'CG收集进度' },
      { is: 'count', field: 'cgCurrent', label: '已收集' },
      { is: 'count', field: 'cgTotal', label: '总数', facts: cgFacts },
      {
        is: 'chips',
        field: 'routeOrder',
        label: '攻略顺序（第几个攻略）',
        options: Array.from({ length: 10 }, (_, i) => ({ value: i + 1, text: String(i + 1) })),
        clearable: true,
      },
    ],
    个人感受: feelings(6),
  },
  mobile: {
    角色信息: [
      ...who,
      text('favorProgress', '好感/剧情进度', '如：好感度Lv.10、剧情解锁100%'),
      text('pool', '卡池/获取', '如：常驻池已获取、限定未出'),
      text('ownedCards', '持有卡牌', '如：SSR生日卡、SR活动卡、R初始卡...', 2),
    ],
    个人感受: feelings(5),
  },
}

export function nodeForm(characters: readonly Character[]): Item<PlayNode>[] {
  const names = [{ value: '', text: '无' }, ...characters.map(({ id, name }) => ({ value: id, text: name }))]
  return [
    chips(
      'type',
      '选择类型',
      NODE_TYPES.map(({ value, emoji, text }) => ({ value, emoji, text })),
    ),
    ...(characters.length ? [{ ...chips('charId' as const, '关联角色（可选）', names), scrolls: true }] : []),
    date('date', '日期', '选择日期'),
    chips('mood', '当时心情', MOODS),
    { ...text('content' as const, '记录内容', '写下这一刻的感受...', 3), max: 500 },
    { is: 'picture', field: 'imageUrl', label: '配图（可选）', placeholder: '添加截图', removable: true },
  ]
}
