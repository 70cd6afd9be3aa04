import type { Book } from '../book'

/** Backgrounds of the tiles: the colour tells the group. */
const gradients = {
  green: '#7DB88A, #4C8E60',
  purple: '#A48FD6, #7A63B5',
  gold: '#E3AE4C, #B97F1E',
  teal: '#5DB5B4, #2F8689',
  orange: '#EC9473, #C9633F',
  pink: '#E58AA3, #C25B79',
  indigo: '#7F9BE3, #5470C6',
  blue: '#6FAFD9, #3F82B3',
} as const

/** The tiles in the order in which the home grid shows them until the user sorts them. */
const tiles = [
  [1, '习惯', 'plant', 'green'],
  [2, '目标', 'target', 'green'],
  [3, '愿望清单', 'shooting-star', 'green'],
  [4, '记事件', 'hand-tap', 'green'],
  [5, '36*10', 'steps', 'green'],
  [6, '日记', 'notebook', 'purple'],
  [7, '备忘录', 'note-pencil', 'purple'],
  [8, '心情', 'smiley', 'purple'],
  [9, '记时间', 'timer', 'purple'],
  [10, '纪念日', 'cake', 'purple'],
  [11, '思维导图', 'tree-structure', 'purple'],
  [12, '记账', 'wallet', 'gold'],
  [13, '资产管理', 'bank', 'gold'],
  [14, '存钱罐', 'piggy-bank', 'gold'],
  [15, '份子钱', 'gift', 'gold'],
  [16, '记报销', 'receipt', 'gold'],
  [17, '记会员', 'crown-simple', 'gold'],
  [18, '银行卡', 'credit-card', 'gold'],
  [19, '记睡眠', 'moon-stars', 'teal'],
  [20, '记喝水', 'drop', 'teal'],
  [21, '记三餐', 'bowl-food', 'orange'],
  [22, '记体重', 'scales', 'teal'],
  [23, '记体围', 'ruler', 'teal'],
  [24, '生理期', 'flower-lotus', 'pink'],
  [25, '记运动', 'sneaker-move', 'teal'],
  [26, '轻断食', 'hourglass-medium', 'teal'],
  [27, '记便便', 'toilet', 'teal'],
  [28, '生长曲线', 'chart-line-up', 'teal'],
  [29, '学习计划', 'graduation-cap', 'indigo'],
  [30, '课程表', 'table', 'indigo'],
  [31, '记成绩', 'exam', 'indigo'],
  [32, '记比赛', 'trophy', 'indigo'],
  [33, '收纳储物', 'package', 'blue'],
  [34, '记穿搭', 't-shirt', 'blue'],
  [35, '菜谱', 'cooking-pot', 'orange'],
  [36, '积分奖惩', 'medal', 'blue'],
  [37, '排班', 'calendar-dots', 'blue'],
  [38, '排班表', 'users-three', 'blue'],
  [39, '记旅行', 'airplane-tilt', 'blue'],
  [40, '地址', 'map-pin', 'blue'],
  [41, '网址', 'link', 'blue'],
  [42, '账户密码', 'lock-key', 'blue'],
  [43, '通讯录备份', 'address-book', 'blue'],
  [44, '记阅读', 'book-open-text', 'pink'],
  [45, '影音剧', 'film-slate', 'pink'],
  [46, '记游戏', 'game-controller', 'pink'],
  // Parts of the View tab that aren't record books of their own.
  [101, '四象限', 'squares-four', 'indigo'],
  [102, '时间线', 'clock-countdown', 'teal'],
] as const satisfies [id: number, name: string, glyph: string, colour: keyof typeof gradients][]

/** They ship with the app, whoever else uses them. */
export const tileGlyphs = tiles.map(([, , glyph]) => `${glyph}-fill`)

export type TileName = (typeof tiles)[number][1]

/** A tile is offered when its book is there, and listed in the manual when the book brings a page. */
export const featureRows = (books: readonly Book[]) =>
  tiles.map(([id, name, icon, colour], i) => {
    const book = books.find(({ tile }) => tile === name)
    return {
      id,
      name,
      icon,
      image: `linear-gradient(145deg, ${gradients[colour]})`,
      androidShow: book ? 1 : 0,
      appleShow: book ? 1 : 0,
      place: i + 1,
      status: book?.manual ? 0 : 1,
      content: book?.manual ?? '',
    }
  })
