import type { FeatureRow } from './feature'

/**
 * The tiles, in the order in which the home grid shows them until the user sorts them. Each has its own number (a new tile takes
 * the next free one below 101), its name, its glyph, the colour of its group, and the screen that it opens. The folder of that
 * screen is named after the book.
 */
export const tiles = [
  [1, '习惯', 'plant', 'green', 'habit/listHabit'],
  [2, '目标', 'target', 'green', 'target/listTarget'],
  [3, '愿望清单', 'shooting-star', 'green', 'wish/wishLists'],
  [4, '记事件', 'hand-tap', 'green', 'markTimes/listMarkTimes'],
  [5, '36*10', 'steps', 'green', 'tenday/tendayList'],
  [6, '日记', 'notebook', 'purple', 'diary/listDiary'],
  [7, '备忘录', 'note-pencil', 'purple', 'memo/listMemo'],
  [8, '心情', 'smiley', 'purple', 'mood/listMood'],
  [9, '记时间', 'timer', 'purple', 'loveTime/loveTime'],
  [10, '纪念日', 'cake', 'purple', 'countdownDay/listCountdownDay'],
  [11, '思维导图', 'tree-structure', 'purple', 'mind/listMind'],
  [12, '记账', 'wallet', 'gold', 'bill/listBill'],
  [13, '资产管理', 'bank', 'gold', 'asset/listAssetPageSize'],
  [14, '存钱罐', 'piggy-bank', 'gold', 'saveMoney/saveMoneyList'],
  [15, '份子钱', 'gift', 'gold', 'portionMoney/listRedBag'],
  [16, '记报销', 'receipt', 'gold', 'billReimbursement/billReimbursement'],
  [17, '记会员', 'crown-simple', 'gold', 'card/listCard'],
  [18, '银行卡', 'credit-card', 'gold', 'bankCard/listBankCard'],
  [19, '记睡眠', 'moon-stars', 'teal', 'sleep/listSleep'],
  [20, '记喝水', 'drop', 'teal', 'drink/listDrink'],
  [21, '记三餐', 'bowl-food', 'orange', 'eat/listEat'],
  [22, '记体重', 'scales', 'teal', 'weight/listWeight'],
  [23, '记体围', 'ruler', 'teal', 'bodyCircumference/listBodyCircumference'],
  [24, '生理期', 'flower-lotus', 'pink', 'auntie/auntieStart'],
  [25, '记运动', 'sneaker-move', 'teal', 'sport/listSport'],
  [26, '轻断食', 'hourglass-medium', 'teal', 'noteat/noteat'],
  [27, '记便便', 'toilet', 'teal', 'poop/indexPoop'],
  [28, '生长曲线', 'chart-line-up', 'teal', 'growth/indexGrowth'],
  [29, '学习计划', 'graduation-cap', 'indigo', 'studyPlan/listStudyPlanNew'],
  [30, '课程表', 'table', 'indigo', 'schoolTimetable/listSchoolTimetable'],
  [31, '记成绩', 'exam', 'indigo', 'grade/listGrade'],
  [32, '记比赛', 'trophy', 'indigo', 'competition/listCompetition'],
  [33, '收纳储物', 'package', 'blue', 'space/listSpacePageSize'],
  [34, '记穿搭', 't-shirt', 'blue', 'wardrobe/wardrobeList'],
  [35, '菜谱', 'cooking-pot', 'orange', 'recipe/listPlan'],
  [36, '积分奖惩', 'medal', 'blue', 'score/listMainScore'],
  [37, '排班', 'calendar-dots', 'blue', 'classManager/workCalendar'],
  [38, '排班表', 'users-three', 'blue', 'work/workCalendar'],
  [39, '记旅行', 'airplane-tilt', 'blue', 'travel/listTravel'],
  [40, '地址', 'map-pin', 'blue', 'address/listAddress'],
  [41, '网址', 'link', 'blue', 'website/listWebsite'],
  [42, '账户密码', 'lock-key', 'blue', 'account/listAccount'],
  [43, '通讯录备份', 'address-book', 'blue', 'businessCard/listBusinessCard'],
  [44, '记阅读', 'book-open-text', 'pink', 'read/bookShelf'],
  [45, '影音剧', 'film-slate', 'pink', 'media/listMedia'],
  [46, '记游戏', 'game-controller', 'pink', 'game/gameIndex'],
] as const

/** The parts of the View tab that aren't record books themselves. */
export const viewParts = [
  [101, '四象限', 'squares-four', 'indigo'],
  [102, '时间线', 'clock-countdown', 'teal'],
] as const

export const worksOn = (row: FeatureRow, platform: string) => Number((platform === 'ios' ? row.appleShow : row.androidShow) ?? 1) !== 0
/** Every record book is switched on until the user switches it off. */
export const isSwitchedOn = ({ userFeature }: FeatureRow) => Number(userFeature?.status ?? 0) === 0
/** Whether the home grid shows the record book on this platform. */
export const isTile = (row: FeatureRow, platform: string) => worksOn(row, platform) && isSwitchedOn(row)
