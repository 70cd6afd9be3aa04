import type { Kinds } from './kinds'

/*
 * Every operation of the server, by the name that the app uses. The app's `$api` and the server's routes are both made from this
 * table, so they always match. A path is `modules/`, the kind of record, `/` and the end. The operations with an id have `/` and
 * the id after that. Each block is a book.
 */

/**
 * A write runs in one go, in a transaction, and isn't done twice if its reply was lost. Other requests are served while a read is
 * under way. Signing in and out writes in several steps, because it waits for mails and password digests.
 */
type Writes = boolean | 'in steps'
/** The usual operations that write. Any other one says so itself. */
type UsualWrite = 'appUpdate' | 'appDelete' | 'appSort'

export interface Operation<K extends string = string, E extends string = string, I extends boolean = boolean, W extends Writes = Writes> {
  readonly verb: 'GET' | 'POST'
  readonly kind: K
  readonly end: E
  /** The record's id is at the end of the path. */
  readonly withId: I
  /** Whether the operation changes records. The verb doesn't tell, since some lists use POST and some deletions use GET. */
  readonly writes: W
  /** Works without a sign-in. */
  readonly open?: boolean
  /** Comes before the sign-in, so it is sent without the headers of the user. */
  readonly signedOut?: boolean
  /** The body is form-encoded. */
  readonly form?: boolean
  /** The app shows that it is loading while the operation runs. */
  readonly loading?: boolean
  /**
   * Returns a file, such as a workbook or a document. If it is refused, it returns the usual reply with a status code that says
   * so.
   */
  readonly file?: boolean
  /** The fields of the result are in the reply itself, next to `code` and `msg`, and not in `data`. */
  readonly flat?: boolean
  /** The request may hold rich text or a long list, so its body may have 8 MB instead of 2 MB. */
  readonly large?: boolean
  /** The request is a multipart form with one picture. The handler gets the picture, and it isn't stored. */
  readonly picture?: boolean
  /**
   * Adds something that its screen doesn't show. If the reply gets lost, the user can't know whether it was done. So for this many
   * minutes the same tap still is the same request, also when the screen has been loaded again.
   */
  readonly unseen?: number
  /** The app sends it by itself. If the sign-in has ended, this doesn't interrupt the user, who is told after the next request. */
  readonly unasked?: boolean
}

type Options<W> = Pick<
  Operation,
  'open' | 'signedOut' | 'form' | 'loading' | 'file' | 'flat' | 'large' | 'picture' | 'unseen' | 'unasked'
> & {
  writes?: W
}

const make =
  <I extends boolean>(verb: 'GET' | 'POST', withId: I) =>
  <K extends string, E extends string, W extends Writes = E extends UsualWrite ? true : false>(
    kind: K,
    end: E,
    options: Options<W> = {},
  ): Operation<K, E, I, W> => ({
    verb,
    kind,
    end,
    withId,
    ...options,
    writes: options.writes ?? (/^app(Update|Delete|Sort)$/.test(end) as W),
    open: options.open ?? options.signedOut,
  })

const get = make('GET', false)
const post = make('POST', false)
const getId = make('GET', true)
const postId = make('POST', true)

type Usual<K extends string, I extends boolean> = Record<`list${Capitalize<K>}`, Operation<K, 'appList', false, false>> &
  Record<`update${Capitalize<K>}`, Operation<K, 'appUpdate', false, true>> &
  Record<`detail${Capitalize<K>}`, Operation<K, 'appDetail', false, false>> &
  Record<`delete${Capitalize<K>}`, Operation<K, 'appDelete', I, true>>

/**
 * `listSleep`, `detailSleep`, `updateSleep` and `deleteSleep`, which most kinds have. The last two arguments say how the list and
 * the deletion are sent. For a new kind, use `get` and `postId`.
 */
function usual<K extends string, I extends boolean>(
  kind: K,
  list: (kind: K, end: 'appList') => Operation<K, 'appList', false, false>,
  remove: (kind: K, end: 'appDelete') => Operation<K, 'appDelete', I, true>,
) {
  const name = kind[0]!.toUpperCase() + kind.slice(1)
  return {
    [`list${name}`]: list(kind, 'appList'),
    [`detail${name}`]: get(kind, 'appDetail'),
    [`update${name}`]: post(kind, 'appUpdate'),
    [`delete${name}`]: remove(kind, 'appDelete'),
  } as Usual<K, I>
}

export const operations = {
  commonInfo: get('commonInfo', 'appList', { open: true }),
  namePlace: get('commonInfo', 'appPlace'),

  listIcon: get('icon', 'appList', { open: true }),
  detailIcon: get('icon', 'appDetail', { open: true }),
  updateIcon: post('icon', 'appUpdate'),
  deleteIcon: postId('icon', 'appDelete'),
  listHabitIcon: get('icon', 'appList', { open: true }),
  listTargetIcon: get('icon', 'appList', { open: true }),

  listVisitor: get('feature', 'listVisitor', { open: true }),
  listFeature: get('feature', 'appList', { open: true }),
  listFeatureNew: get('feature', 'appListNew'),
  detailFeature: get('feature', 'appDetail', { open: true }),

  updateUserFeature: post('userFeature', 'appUpdate'),
  appSortFeature: post('userFeature', 'appSort'),
  appView: post('userFeature', 'appView'),

  updateTypeTime: post('type', 'appUpdate'),
  listTypeTimeList: post('type', 'appList'),
  deleteTypeTime: getId('type', 'appDelete'),
  detailType: getId('type', 'detail'),
  updateTypeCommon: post('type', 'appUpdate'),
  listTypeCommonList: post('type', 'appList'),
  detailTypeCommon: get('type', 'appDetail'),
  deleteTypeCommon: getId('type', 'appDelete'),
  appSortType: post('type', 'appSort'),

  loginMail: post('serviceUser', 'loginMail', { signedOut: true, form: true, writes: 'in steps' }),
  qqLogin: post('serviceUser', 'qqLogin', { signedOut: true, writes: 'in steps' }),
  wxLogin: post('serviceUser', 'wxLogin', { signedOut: true, writes: 'in steps' }),
  getMailCode: get('serviceUser', 'getMailCode', { signedOut: true, writes: 'in steps' }),
  registerUser: post('serviceUser', 'registerUser', { signedOut: true, writes: 'in steps' }),
  appQrCode: post('serviceUser', 'appQrCode', { signedOut: true, writes: true }),
  appQrCodeResult: post('serviceUser', 'appQrCodeResult', { signedOut: true, writes: true }),
  accountExists: get('serviceUser', 'appExists', { signedOut: true }),
  bindMail: post('serviceUser', 'bindMail', { writes: 'in steps' }),
  bindQq: post('serviceUser', 'bindQq', { writes: 'in steps' }),
  bindWx: post('serviceUser', 'bindWx', { writes: 'in steps' }),
  appQrCodeLogin: get('serviceUser', 'appQrCodeLogin', { writes: true }),
  updateUser: post('serviceUser', 'appUpdate'),
  deleteUser: postId('serviceUser', 'appDelete', { writes: 'in steps' }),
  detailUser: getId('serviceUser', 'detail'),
  appUnBindAccount: get('serviceUser', 'appUnBindAccount', { writes: 'in steps' }),
  signOut: post('serviceUser', 'signOut', { writes: true }),
  forgetPasswordMail: post('serviceUser', 'forgetPasswordMail', { open: true, writes: 'in steps' }),

  listMeAbout: get('about', 'appList', { open: true }),

  updateUserSuggest: post('userSuggest', 'appUpdate'),
  listUserSuggest: post('userSuggest', 'appList'),

  listNotice: get('serviceNotice', 'appList'),
  detailNotice: getId('serviceNotice', 'appDetail'),
  getAppUnReadNotice: get('serviceNotice', 'getAppUnRead'),

  listUserSet: get('userSet', 'appList'),
  updateUserSet: post('userSet', 'appUpdate'),

  updateCalendarEvent: post('calendarEvent', 'appUpdate'),
  listCalendarEvent: get('calendarEvent', 'appList'),
  listDayRings: get('calendarEvent', 'appDay', { unasked: true }),

  calendarFeed: get('calendarFeed', 'appAddress', { writes: true }),
  renewCalendarFeed: post('calendarFeed', 'appRenew', { writes: true }),

  updateWarn: post('warn', 'appUpdate'),
  listWarn: get('warn', 'appList'),

  ...usual('matter', get, postId),
  listMatterList: post('matter', 'appMatterReview'),
  ...usual('matterType', get, postId),
  ...usual('schedule', post, post),
  appAddSchedule: post('schedule', 'appAdd', { writes: true }),
  appUpdateOneSchedule: post('schedule', 'appUpdateOne', { writes: true }),
  appUpdateFutureSchedule: post('schedule', 'appUpdateFuture', { writes: true }),
  getScheduleAppAll: get('schedule', 'appAll'),
  appScheduleCount: post('schedule', 'appCount'),
  getScheduleAppDetail: get('schedule', 'appDetail'),
  copyScheduleCopy: get('schedule', 'appCopy', { writes: true, unseen: Infinity }),
  appChangeSchedule: post('scheduleLog', 'appChange', { writes: true }),
  updateDayView: post('dayView', 'appUpdate'),

  listUserView: post('userView', 'getView'),

  updateDiary: post('diary', 'appUpdate', { large: true }),
  listDiary: get('diary', 'appList'),
  detailDiary: getId('diary', 'detail'),
  deleteDiary: postId('diary', 'appDelete'),
  exportWordDiary: get('diary', 'exportWord', { file: true }),

  ...usual('mood', post, postId),
  listMoodWeekList: post('mood', 'appWeekList'),

  updateMemo: post('memo', 'appUpdate', { large: true }),
  listMemo: get('memo', 'appList'),
  hisListMemo: get('memo', 'appHistory'),
  detailMemo: getId('memo', 'detail'),
  deleteMemo: postId('memo', 'appDelete'),
  ...usual('memoType', get, postId),
  sortMemoType: post('memoType', 'appSort'),

  ...usual('habit', get, postId),
  updateHabitStatus: post('habit', 'appUpdateStatus', { writes: true }),
  listHabitCountByTime: post('habit', 'appCountByTime'),
  sortHabit: post('habit', 'appSort'),
  countByTypeHabit: post('habit', 'appCountByType'),
  countByYearHabit: post('habit', 'appCountByYear'),
  detailHabit: get('habit', 'getHabitDetail'),
  listHabitWeekAndMonthList: post('habit', 'appWeekAndMonthList'),
  updateHabitLog: post('habitLog', 'appUpdate'),
  deleteHabitLog: postId('habitLog', 'appDelete'),

  ...usual('target', get, postId),
  detailTarget: getId('target', 'detail'),
  listTargetMonthList: post('target', 'appTargetMonthList'),
  ...usual('targetLog', get, postId),
  updateTargetLogRemark: post('targetLog', 'appUpdateRemark', { writes: true }),

  ...usual('wish', get, postId),
  ...usual('wishSub', get, postId),

  ...usual('thing', post, getId),
  appSortThing: post('thing', 'appSort'),
  countThing: post('thing', 'appCount'),
  ...usual('thingRecord', post, getId),
  updateThingRecord: post('thingRecord', 'appUpdate', { unseen: 5 }),

  ...usual('bill', get, postId),
  detailBill: getId('bill', 'detail'),
  countByTimeBill: post('bill', 'appCountByTime'),
  countByItemBill: post('bill', 'appCountByItem'),
  exportBill: post('bill', 'appExport', { file: true }),
  listBillCountForReview: post('bill', 'appCountForReview'),
  ...usual('billType', get, postId),
  appSortBillType: post('billType', 'appSort'),
  ...usual('billBook', post, getId),
  setBillBookDefault: post('billBook', 'appChecked', { writes: true }),

  ...usual('assets', post, getId),
  appSortAssets: post('assets', 'appSort'),
  listAccountList: post('assets', 'appAccountList'),
  ...usual('bankAssets', post, get),
  appSortBankAssets: post('bankAssets', 'appSort'),
  ...usual('bankAssetsDetail', post, get),
  transferBankAssetsDetail: post('bankAssetsDetail', 'appTransfer', { writes: true }),

  ...usual('event', get, postId),
  ...usual('eventRecord', post, getId),
  updateEventRecord: post('eventRecord', 'appUpdate', { large: true }),

  updateTime: post('time', 'appUpdate'),
  listTimeList: post('time', 'appList'),
  deleteTime: getId('time', 'appDelete'),
  listTimeAppCount: post('time', 'appCount'),

  listDrinkTarget: post('drinkTarget', 'appList'),
  updateDrinkTarget: post('drinkTarget', 'appUpdate'),
  ...usual('drinkLog', post, getId),
  AppCountDrink: post('drinkLog', 'appCount'),

  listMeals: post('meals', 'appList'),
  countMeals: post('meals', 'appCount'),
  updateMeals: post('meals', 'appUpdate', { large: true }),
  detailsMeals: get('meals', 'appDetail'),
  deleteMeals: get('meals', 'appDelete'),
  discernMeals: post('meals', 'discern', { picture: true }),
  appListByWeekMeals: post('meals', 'appListByWeek'),

  ...usual('stool', post, getId),
  countStool: post('stool', 'appCount'),

  ...usual('sleep', post, get),

  ...usual('weight', get, postId),
  listWeightList: post('weight', 'appWeightList'),
  ...usual('height', get, postId),
  setHeightDefault: post('height', 'appChecked', { writes: true }),

  ...usual('girth', get, postId),

  updateMenstrualRecords: post('menstrualRecords', 'appUpdate'),
  detailMenstrualRecords: get('menstrualRecords', 'detail'),
  listMenstrualRecords: get('menstrualRecords', 'appList'),
  listMenstrualRecordsCountList: get('menstrualRecords', 'appCountList'),
  updateMenstrual: post('menstrual', 'appUpdate'),
  appMenstrualReset: post('menstrual', 'appReset', { writes: true }),
  listMenstrual: get('menstrual', 'appList'),
  listMenstrualForecast: get('menstrualForecast', 'appList'),

  ...usual('plan', post, getId),
  appCountPlan: post('plan', 'appCount'),
  ...usual('planDetail', post, getId),
  listPlanLogDetail: post('planDetail', 'appLog'),
  updatePlanLog: post('planLog', 'appUpdate'),
  ...usual('planDetailLog', post, getId),

  ...usual('grade', post, getId),
  ...usual('gradePerson', post, get),

  ...usual('book', post, getId),
  listBookCount: post('book', 'appCount'),
  appByCategoryBook: post('book', 'appByCategory'),
  getBookByISBN: get('book', 'appIsbn'),
  searchBooks: get('book', 'appSearch'),
  getBookDetail: get('book', 'appWork'),
  getBookCover: get('book', 'appCover'),
  ...usual('bookRecords', post, getId),
  updateBookRecords: post('bookRecords', 'appUpdate', { large: true }),
  ...usual('bookLog', post, getId),
  AppCountBook: post('bookLog', 'appCount'),
  appProgressBook: get('bookLog', 'appProgress'),

  ...usual('video', post, get),
  detailsVideo: get('video', 'appDetail'),
  appCountVideo: post('video', 'appCount'),
  ...usual('videoLog', post, get),

  ...usual('expense', get, postId),
  ...usual('expenseType', get, postId),

  ...usual('gift', get, postId),
  appCountByNameGift: post('gift', 'appCountByName'),
  ...usual('giftBook', get, postId),

  listSavePlan: post('savePlan', 'appListInfo'),
  deleteSavePlan: getId('savePlan', 'appDelete'),
  updateSavePlan: post('savePlan', 'appUpdate'),
  updateSavePlanStatus: post('savePlan', 'updateStatus', { writes: true }),
  detailSavePlan: get('savePlan', 'appDetail'),
  appPlanDetail: get('savePlan', 'appPlanDetail'),
  deleteSaveMoney: getId('saveMoney', 'appDelete'),
  updateSaveMoney: post('saveMoney', 'appUpdate'),

  addAccount: post('account', 'appAdd', { writes: true }),
  editAccount: post('account', 'appEdit', { writes: true }),
  listAccount: get('account', 'appList'),
  detailAccount: get('account', 'appDetail'),
  deleteAccount: postId('account', 'appRemove', { writes: true }),

  ...usual('address', get, postId),
  mapTiles: get('address', 'appTiles'),

  ...usual('link', get, postId),

  ...usual('bank', get, postId),

  ...usual('card', get, postId),
  batchAddCard: post('card', 'batchAdd', { loading: true, large: true, writes: true }),
  batchDeleteCard: get('card', 'appDeleteMore', { writes: true }),

  ...usual('memberCard', post, getId),
  appShowCountMemberCard: get('memberCard', 'appShowCount'),
  detailsMemberCard: get('memberCard', 'appDetail'),
  ...usual('memberCardLog', post, getId),
  appRechargeMemberCardLog: post('memberCardLog', 'appRecharge', { writes: true }),
  ...usual('memberType', post, getId),
  appShowCountMemberAccount: get('memberAccount', 'appShowCount'),
  ...usual('memberAccount', post, getId),
  detailsMemberAccount: get('memberAccount', 'appDetail'),
  ...usual('memberAccountLog', post, getId),

  listLeftScoreList: post('points', 'appList'),
  detailLeftScore: get('points', 'appDetail'),
  updateLeftScore: post('points', 'appUpdate'),
  deleteLeftScore: getId('points', 'appDelete'),
  listLeftScoreAppByEvents: get('points', 'appByEvents'),
  sortPoints: post('points', 'appSort'),
  listPointsGoodsList: post('pointsGoods', 'appList'),
  detailPointsGoods: get('pointsGoods', 'appDetail'),
  updatePointsGoods: post('pointsGoods', 'appUpdate'),
  deletePointsGoods: getId('pointsGoods', 'appDelete'),
  listPointsGoodsAppByEvents: get('pointsGoods', 'appByEvents'),
  listLeftPersonList: post('pointsPerson', 'appList'),
  detailLeftPerson: get('pointsPerson', 'appDetail'),
  updateLeftPerson: post('pointsPerson', 'appUpdate'),
  appCheckedLeftPerson: get('pointsPerson', 'appChecked', { writes: true }),
  deleteLeftPerson: getId('pointsPerson', 'appDelete'),
  exitLeftPerson: post('pointsPerson', 'leave', { writes: true }),
  listEventsList: post('pointsEvents', 'appList'),
  listAppJoinList: post('pointsEvents', 'appJoinList'),
  updateEvents: post('pointsEvents', 'appUpdate'),
  deleteEvents: getId('pointsEvents', 'appDelete'),
  getEventByCode: get('pointsEvents', 'appByCode', { writes: true }),
  listEventsAppByCheck: get('pointsEvents', 'appByCheck'),
  listEventsAppById: get('pointsEvents', 'appById'),
  listEventsAppPointsList: post('pointsEvents', 'appPointsList'),
  eventsAppChecked: get('pointsEvents', 'appChecked', { writes: true }),
  eventsAppPointsCount: post('pointsEvents', 'appPointsCount'),
  appExchange: post('pointsRecord', 'appExchange', { writes: true, unseen: 5 }),
  appExchangeList: post('pointsRecord', 'appList'),
  updateRecords: post('pointsRecord', 'appUpdate'),
  deleteRecords: getId('pointsRecord', 'appDelete'),

  listSportTypeTemplate: post('sportType', 'appTemplateList'),
  ...usual('sportType', post, get),
  importSportTypeTemplate: post('sportType', 'appImportTemplate', { writes: true }),
  listSportPlanAll: post('sportPlan', 'appAllList'),
  updateSportPlan: post('sportPlan', 'appUpdate'),
  detailsSportPlan: get('sportPlan', 'appDetail'),
  deleteSportPlan: get('sportPlan', 'appDelete'),
  ...usual('sportPlanDetail', post, get),
  ...usual('sportLog', post, get),
  countSportLog: post('sportLog', 'appCount'),
  detailsSportLog: get('sportLog', 'appDetail'),

  ...usual('recipeType', post, get),
  appTemplateListRecipeType: post('recipeType', 'appTemplateList'),
  appBatchUpdateRecipeType: post('recipeType', 'appBatchUpdate', { writes: true }),
  appRecipeSortType: post('recipeType', 'appSort'),
  ...usual('recipeMaterials', post, get),
  appTemplateRecipeMaterials: post('recipeMaterials', 'appTemplateList'),
  appBatchUpdateRecipeMaterials: post('recipeMaterials', 'appBatchUpdate', { large: true, writes: true }),
  listRecipe: post('recipe', 'appList'),
  appTemplateListRecipe: post('recipe', 'appTemplateList'),
  appBatchUpdateRecipe: post('recipe', 'appBatchUpdate', { large: true, writes: true }),
  updateRecipe: post('recipe', 'appUpdate', { large: true }),
  detailsRecipe: get('recipe', 'appDetail'),
  deleteRecipe: get('recipe', 'appDelete'),
  ...usual('recipePlan', post, get),
  appDoneRecipePlan: post('recipePlan', 'appDone', { writes: true }),
  appCancelRecipePlan: post('recipePlan', 'appCancel', { writes: true }),

  listSpace: get('space', 'appList'),
  detailSpace: get('space', 'appDetail'),
  updateSpace: post('space', 'appUpdate'),

  listAgreement: get('agreementManager', 'getList'),

  listGoodsList: post('goods', 'appList'),
  listGoodsListPage: post('goods', 'appPage', { flat: true }),
  listGoodsArchive: post('goods', 'appArchiveList'),
  detailsGoods: get('goods', 'appDetail'),
  updateGoods: post('goods', 'appUpdate'),
  appChangeStatusGoods: get('goods', 'appChangeStatus', { writes: true }),
  deleteGoods: getId('goods', 'appDelete'),
  listGoodsLogList: post('goodsLog', 'appList'),
  updateGoodsLog: post('goodsLog', 'appUpdate'),
  deleteGoodsLog: get('goodsLog', 'appDelete'),

  ...usual('clothes', post, getId),
  ...usual('clothesMatch', post, getId),
  listClothesRecord: post('clothesRecord', 'appList'),
  updateClothesRecord: post('clothesRecord', 'appUpdate', { unseen: Infinity }),

  listTravel: post('travel', 'appList'),
  listTravelCountByYear: get('travel', 'appCountByYear'),
  updateTravel: post('travel', 'appUpdate', { large: true }),
  updateTravelDay: get('travel', 'appUpdateDay', { writes: true }),
  detailsTravel: get('travel', 'appDetail'),
  deleteTravel: get('travel', 'appDelete'),
  updateTravelDetail: post('travelDetail', 'appUpdate', { large: true }),
  deleteTravelDetail: get('travelDetail', 'appDelete'),
  updateTravelItem: post('travelItem', 'appUpdate'),
  deleteTravelItem: get('travelItem', 'appDelete'),

  ...usual('workShift', post, get),
  ...usual('workRule', post, get),
  detailsWorkRule: get('workRule', 'appDetail'),
  listWorkDayCalculate: post('workDay', 'appCalculate', { writes: true }),
  listWorkDay: post('workDay', 'appList'),
  updateWorkDay: post('workDay', 'appUpdate'),
  listWorkDayCount: post('workDay', 'appCount'),
  ...usual('workHours', post, get),
  detailsWorkHours: get('workHours', 'appDetail'),
}

/** If a kind isn't known here, its file is missing from model/books/index.ts. */
type OfKnownKinds<All extends Record<string, Operation<keyof Kinds>>> = All
export type Operations = OfKnownKinds<typeof operations>
export type OperationName = keyof Operations

export const operationPath = ({ kind, end }: Operation) => `modules/${kind}/${end}`
