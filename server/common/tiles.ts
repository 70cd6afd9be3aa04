import { manuals } from '../seed/manuals'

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

/*
 * The record books in the order in which the home grid shows them until the user sorts them: id, name,
 * glyph, colour, and 1 as soon as the book's screens stand.
 */
const books: [id: number, name: string, glyph: string, colour: keyof typeof gradients, built: 0 | 1][] = [
  [1, '习惯', 'plant', 'green', 0],
  [2, '目标', 'target', 'green', 0],
  [3, '愿望清单', 'shooting-star', 'green', 0],
  [4, '记事件', 'hand-tap', 'green', 0],
  [5, '36*10', 'steps', 'green', 0],
  [6, '日记', 'notebook', 'purple', 1],
  [7, '备忘录', 'note-pencil', 'purple', 1],
  [8, '心情', 'smiley', 'purple', 0],
  [9, '记时间', 'timer', 'purple', 0],
  [10, '纪念日', 'cake', 'purple', 0],
  [11, '思维导图', 'tree-structure', 'purple', 0],
  [12, '记账', 'wallet', 'gold', 1],
  [13, '资产管理', 'bank', 'gold', 1],
  [14, '存钱罐', 'piggy-bank', 'gold', 0],
  [15, '份子钱', 'gift', 'gold', 0],
  [16, '记报销', 'receipt', 'gold', 0],
  [17, '记会员', 'crown-simple', 'gold', 0],
  [18, '银行卡', 'credit-card', 'gold', 0],
  [19, '记睡眠', 'moon-stars', 'teal', 0],
  [20, '记喝水', 'drop', 'teal', 0],
  [21, '记三餐', 'bowl-food', 'orange', 0],
  [22, '记体重', 'scales', 'teal', 0],
  [23, '记体围', 'ruler', 'teal', 0],
  [24, '生理期', 'flower-lotus', 'pink', 0],
  [25, '记运动', 'sneaker-move', 'teal', 0],
  [26, '轻断食', 'hourglass-medium', 'teal', 0],
  [27, '记便便', 'toilet', 'teal', 0],
  [28, '生长曲线', 'chart-line-up', 'teal', 0],
  [29, '学习计划', 'graduation-cap', 'indigo', 0],
  [30, '课程表', 'table', 'indigo', 0],
  [31, '记成绩', 'exam', 'indigo', 0],
  [32, '记比赛', 'trophy', 'indigo', 0],
  [33, '收纳储物', 'package', 'blue', 0],
  [34, '记穿搭', 't-shirt', 'blue', 0],
  [35, '菜谱', 'cooking-pot', 'orange', 0],
  [36, '积分奖惩', 'medal', 'blue', 0],
  [37, '排班', 'calendar-dots', 'blue', 0],
  [38, '排班表', 'users-three', 'blue', 0],
  [39, '记旅行', 'airplane-tilt', 'blue', 0],
  [40, '地址', 'map-pin', 'blue', 0],
  [41, '网址', 'link', 'blue', 1],
  [42, '账户密码', 'lock-key', 'blue', 0],
  [43, '通讯录备份', 'address-book', 'blue', 0],
  [44, '记阅读', 'book-open-text', 'pink', 0],
  [45, '影音剧', 'film-slate', 'pink', 0],
  [46, '记游戏', 'game-controller', 'pink', 0],
]

/** Parts of the View tab that aren't record books of their own. */
const viewOnly: typeof books = [
  [101, '四象限', 'squares-four', 'indigo', 0],
  [102, '时间线', 'clock-countdown', 'teal', 0],
]

export const featureRows = [...books, ...viewOnly].map(([id, name, icon, colour, built]) => ({
  id,
  name,
  icon,
  image: `linear-gradient(145deg, ${gradients[colour]})`,
  androidShow: built,
  appleShow: built,
  place: id,
  status: name in manuals ? 0 : 1,
  content: manuals[name] ?? '',
}))
