import { commaList } from '../commaList'
import { weekDays } from '../day'
import { type RecordOf, belongsTo, choice, day, flag, listed, ranged, recordKind, required, sign, text, whole, wordless } from '../fields'
import type { Id } from '../kinds'

export const TASK_CATEGORIES = '801'
export const PRIZE_CATEGORIES = '802'
export const USUAL_TASK_ICON = 220
export const MOST_POINTS = 999_999
/** This message tells the home screen that there is no activity, and not that the connection has failed. */
export const NO_ACTIVITY = '暂无活动'

/** The chart of a family. It belongs to whoever created it, with all its people and points. */
export const pointsEvents = recordKind('pointsEvents', {
  name: required(text(32, '活动名称'), '请输入活动名称'),
  /** The invite code, which the server makes. */
  code: text(8, '识别码'),
  /** The chosen tasks and prizes. The ids are joined by commas. */
  pointsId: listed(text(20_000, '任务')),
  goodsId: listed(text(20_000, '奖品')),
})

export const pointsPerson = recordKind('pointsPerson', {
  eventsId: required(belongsTo('pointsEvents', '活动')),
  /** It may be as long as an account's name. */
  name: required(text(50, '姓名'), '请输入姓名'),
  /** The account that has joined as this person. */
  shareUserId: sign('账号'),
})

/** A task. A mark adds or subtracts the score that it has when the mark is made. */
export const points = recordKind('points', {
  typeId: choice('type', '分类'),
  name: required(text(20, '名称'), '请输入名称'),
  score: required(ranged(whole('分数'), 1, MOST_POINTS), '请输入分数'),
  /** The id of its picture in the catalogue. */
  remark: sign('图标', USUAL_TASK_ICON),
})

/** A prize. There are `num` left, and each costs `score`. */
export const pointsGoods = recordKind('pointsGoods', {
  typeId: choice('type', '分类'),
  name: text(30, '名称'),
  num: required(ranged(whole('数量'), 0, 999), '请输入数量'),
  score: required(ranged(whole('积分'), 1, MOST_POINTS), '请输入积分'),
  icon: wordless(text(300, '图片')),
})

/** A mark for a task on a day, or the exchange of a prize. */
export const pointsRecord = recordKind('pointsRecord', {
  eventsId: required(belongsTo('pointsEvents', '活动')),
  personId: required(belongsTo('pointsPerson', '人员')),
  pointsId: choice('points', '任务'),
  goodsId: choice('pointsGoods', '奖品'),
  score: required(whole('分数')),
  time: required(day()),
})

/** Connects an account to an activity, which may belong to another account. No request reads or writes this directly. */
export const pointsSeat = recordKind('pointsSeat', {
  eventsId: sign('活动', 0),
  isHome: flag('首页'),
  /** The account has entered the invite code, and may join once. */
  isInvited: flag('受邀'),
  /** The person that its home screen shows. */
  shownId: sign('人员', 0),
  /** The person that it joined as, in case it leaves and comes back. */
  joinedId: sign('人员', 0),
})

export type Activity = RecordOf<typeof pointsEvents> & { personNum: number }
/** What other accounts may see of an activity. */
export type Invitation = Pick<Activity, 'id' | 'userId' | 'name'>
export type Person = RecordOf<typeof pointsPerson> & { checked: 0 | 1 }
export type Task = RecordOf<typeof points> & { iconUrl: string }
export type Prize = RecordOf<typeof pointsGoods>
export type Movement = Pick<RecordOf<typeof pointsRecord>, 'id' | 'score' | 'time' | 'createTime'> & {
  points?: Pick<Task, 'name' | 'remark' | 'iconUrl'>
  pointsGoods?: Pick<Prize, 'name' | 'icon' | 'score'>
}

export interface Cell {
  id: number | null
  time: string
  score: number | null
  /** The revision of the mark. 0 if there is none. */
  revision: number
}
/**
 * A task with its seven cells, from Monday on. One that `isGone` was removed from the activity, and only appears in weeks that
 * have marks for it.
 */
export type GridRow = Pick<Task, 'id' | 'name' | 'iconUrl' | 'score'> & { pointsRecords: Cell[]; isGone: boolean }

export interface Balances {
  /** For all time: the points that are left, the points from marks, and the number of marks. */
  pointsPerson: { residueScore: number; totalScore: number; markNum: number }
  /** The sum of the week's marks. */
  total: number
  award: number
  punishment: number
}
export const NO_BALANCES: Balances = { pointsPerson: { residueScore: 0, totalScore: 0, markNum: 0 }, total: 0, award: 0, punishment: 0 }

export const idsIn = (list: string) => [...new Set(commaList(list).map(Number))].filter((id) => id > 0)
export const signed = (score: number) => (score > 0 ? `+${score}` : String(score))
/** "2025.03.03 - 2025.03.09". */
export const weekRangeOf = (day: string) => [0, 6].map((i) => weekDays(day)[i]!.replaceAll('-', '.')).join(' - ')

type OfActivity = { userId?: Id; eventsId: Id }
type OfPerson = OfActivity & { personId: Id }

declare module '../kinds' {
  interface Views {
    pointsEvents: Activity
    pointsPerson: Person
    points: Task
    pointsRecord: Movement
  }
  interface Requests {
    getEventByCode: { userId?: Id; code: string }
    listEventsAppById: { id: Id }
    eventsAppChecked: OfActivity
    listEventsAppPointsList: OfPerson & { queryDay: string }
    eventsAppPointsCount: OfPerson & { queryDay?: string }
    listLeftPersonList: OfActivity
    appCheckedLeftPerson: { pointsPersonId: Id }
    exitLeftPerson: OfActivity & { shareUserId?: Id }
    listLeftScoreAppByEvents: OfActivity
    listPointsGoodsAppByEvents: OfActivity
    appExchange: OfPerson & { goodsId: Id; score: number }
    appExchangeList: OfPerson & { type: 0 | 1; pageNum?: number; pageSize?: number }
  }
  interface Answers {
    listAppJoinList: Invitation[]
    getEventByCode: Invitation | null
    listEventsAppByCheck: Pick<Activity, 'id' | 'userId'>
    listEventsAppById: RecordOf<typeof pointsEvents>
    listEventsAppPointsList: GridRow[]
    eventsAppPointsCount: Balances
    listLeftScoreAppByEvents: (Task & { checked: number })[]
    listPointsGoodsAppByEvents: (Prize & { checked: number })[]
  }
}
