import type { GameKind } from '@model/books/game'
import { screenIn } from '@/components/accent'

/* The values that the fields of a game can have, in the order in which they are offered, each with its colour or emoji. */

/** Otome games are pink and mobile games are blue, including their chips and buttons. */
export const paletteOf = (kind: GameKind) => screenIn({ otome: '#E888A0', mobile: '#4A90D9' }[kind])

export const STATUSES: Record<GameKind, string[]> = {
  otome: ['未开始', '在玩', '搁置', '已通关', '二周目中'],
  mobile: ['未开始', '在玩', '佛系', '搁置', '弃坑', '回坑'],
}
type Looks = Record<string, string>
const [GREY, GREEN, GOLD, BLUE, PINK, ROSE, LILAC] = ['#B0A0B8', '#60B888', '#D0A860', '#88A8D8', '#E888A0', '#D07088', '#A888D0']

const STATUS_COLOURS: Looks = { 在玩: GREEN, 回坑: GREEN, 二周目中: GREEN, 搁置: GOLD, 已通关: BLUE, 弃坑: PINK, 佛系: LILAC }
export const statusColour = (status: string) => STATUS_COLOURS[status] ?? GREY
export const VERSIONS: Looks = { 日版: ROSE, 繁中: GREEN, 简中: BLUE, 官中: GOLD, 其他: LILAC }
export const SPEND_LEVELS: Looks = { 白嫖: GREEN, 月卡党: BLUE, 小氪: GOLD, 中氪: PINK, 重氪: ROSE }
export const RECOMMENDS: Looks = { 强推: PINK, 推荐: GREEN, 一般: '#786880', 不推荐: GREY, 踩雷: ROSE }
export const ROUTE_COLOURS: Looks = { 未攻略: GREY, 进行中: GREEN, 已通: BLUE }

export const ROUTE_STATES: Looks = { 未攻略: '⏳', 进行中: '🎮', 已通: '✅' }
export const ENDINGS: Looks = { HE: '💕', BE: '💔', NE: '❓', 真结局: '👑', 全结局: '🏆', 隐藏结局: '🔮' }
export const LOVE_LEVELS: Looks = { 本命: '💘', 超喜欢: '❤️', 喜欢: '💛', 一般: '💙', 无感: '🤍', 讨厌: '💔' }
export const SUB_RATINGS = [
  { field: 'storyRating', label: '剧情', emoji: '📖' },
  { field: 'artRating', label: '美术', emoji: '🎨' },
  { field: 'musicRating', label: '音乐', emoji: '🎵' },
  { field: 'systemRating', label: '系统', emoji: '⚙️' },
] as const

export const NODE_TYPES = [
  { value: 'start', emoji: '🎬', text: '开始攻略', colour: '#88D0B0' },
  { value: 'heart', emoji: '💕', text: '心动时刻', colour: '#F5A0B0' },
  { value: 'cry', emoji: '😭', text: '泪目时刻', colour: '#A0C0E8' },
  { value: 'laugh', emoji: '😂', text: '笑死时刻', colour: '#F0C888' },
  { value: 'scene', emoji: '⭐', text: '名场面', colour: '#F0C888' },
  { value: 'unlock', emoji: '🔓', text: '解锁结局', colour: '#C0A8E0' },
  { value: 'be', emoji: '💔', text: 'BE达成', colour: '#B0A0B8' },
  { value: 'he', emoji: '💘', text: 'HE达成', colour: '#F5A0B0' },
  { value: 'cg', emoji: '🎁', text: 'CG获得', colour: '#C0A8E0' },
  { value: 'note', emoji: '📝', text: '随记', colour: '#D8CCE0' },
]
export const nodeTypeOf = (type: string) =>
  NODE_TYPES.find(({ value }) => value === type) ?? { emoji: '📝', text: '随记', colour: '#FCDCE2' }
export const MOODS = [
  { value: 'excited', emoji: '🥰', text: '激动' },
  { value: 'happy', emoji: '😊', text: '开心' },
  { value: 'touched', emoji: '🥹', text: '感动' },
  { value: 'sad', emoji: '😢', text: '难过' },
  { value: 'shocked', emoji: '😱', text: '震惊' },
  { value: 'calm', emoji: '😌', text: '平静' },
]

const AVATARS = ['#4A90D9', '#BA68C8', '#3DB795', '#FF6347', '#8E7AB5', '#FF6B6B']
const COVERS = [PINK, LILAC, '#EA8B57', ROSE, GOLD, '#4A90D9', GREEN, '#8E7AB5', '#4AA99A', BLUE]
export const avatarColour = (place: number) => AVATARS[place % AVATARS.length]
export const coverColour = (kind: GameKind, place: number) => COVERS[(place + (kind === 'mobile' ? 5 : 0)) % COVERS.length]
