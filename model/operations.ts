/*
 * Every operation of the server, by the name under which the app calls it. The app's `$api` and the
 * server's routes are both made from this table, so they can't drift apart. A path is
 * "modules/", the record kind, "/" and the end, and for the id form "/" and the id.
 */

/**
 * A write runs at once, in a transaction, and isn't done twice when its reply got lost. What only reads takes its time
 * and lets others in between. Signing in and out waits for mails and digests, and writes in several steps.
 */
type Writes = boolean | 'in steps'
/** The usual operations that write; the others say so in their row. */
type UsualWrite = 'appUpdate' | 'appDelete' | 'appSort'

export interface Operation<K extends string = string, E extends string = string, I extends boolean = boolean, W extends Writes = Writes> {
  readonly verb: 'GET' | 'POST'
  readonly kind: K
  readonly end: E
  /** The record's id stands at the end of the path. */
  readonly withId: I
  /** Whether it changes records. The verb doesn't tell: lists are posted, and deletes are got. */
  readonly writes: W
  /** Answered without a sign-in. */
  readonly open?: boolean
  /** Sent without the headers of the signed-in user: it comes before the sign-in. */
  readonly signedOut?: boolean
  /** The body travels form-encoded. */
  readonly form?: boolean
  /** The app shows its loading text while the operation runs. */
  readonly loading?: boolean
  /** Answers a file of the zip kind: a workbook, a document. A refusal is the usual reply, with a status that says so. */
  readonly file?: boolean
  /** The fields of its answer stand in the reply itself, beside code and message. `data` holds them too, for earlier versions of the app. */
  readonly flat?: boolean
  /** Carries rich text or a long list: its body may have 8 MB instead of 2. */
  readonly large?: boolean
  /** The request is a multipart form with one picture, which the handler gets and nobody keeps. */
  readonly picture?: boolean
}

type Options<W> = Pick<Operation, 'open' | 'signedOut' | 'form' | 'loading' | 'file' | 'flat' | 'large' | 'picture'> & { writes?: W }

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

export const operations = {
  commonInfo: get('commonInfo', 'appList', { open: true }),
  namePlace: get('commonInfo', 'appPlace'),

  listIcon: get('icon', 'appList', { open: true }),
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
  listDayRings: get('calendarEvent', 'appDay'),
  calendarFeed: get('calendarFeed', 'appAddress', { writes: true }),
  renewCalendarFeed: post('calendarFeed', 'appRenew', { writes: true }),

  updateWarn: post('warn', 'appUpdate'),
  listWarn: get('warn', 'appList'),

  updateMatter: post('matter', 'appUpdate'),
  listMatter: get('matter', 'appList'),
  deleteMatter: postId('matter', 'appDelete'),
  listMatterList: post('matter', 'appMatterReview'),

  updateMatterType: post('matterType', 'appUpdate'),
  listMatterType: get('matterType', 'appList'),
  deleteMatterType: postId('matterType', 'appDelete'),

  listSchedule: post('schedule', 'appList'),
  appAddSchedule: post('schedule', 'appAdd', { writes: true }),
  appUpdateOneSchedule: post('schedule', 'appUpdateOne', { writes: true }),
  appUpdateFutureSchedule: post('schedule', 'appUpdateFuture', { writes: true }),
  updateSchedule: post('schedule', 'appUpdate'),
  deleteSchedule: post('schedule', 'appDelete'),
  getScheduleAppAll: get('schedule', 'appAll'),
  appScheduleCount: post('schedule', 'appCount'),
  getScheduleAppDetail: get('schedule', 'appDetail'),
  copyScheduleCopy: get('schedule', 'appCopy', { writes: true }),

  appChangeSchedule: post('scheduleLog', 'appChange', { writes: true }),

  updateDayView: post('dayView', 'appUpdate'),

  listUserView: post('userView', 'getView'),

  updateDiary: post('diary', 'appUpdate', { large: true }),
  listDiary: get('diary', 'appList'),
  detailDiary: getId('diary', 'detail'),
  deleteDiary: postId('diary', 'appDelete'),
  exportWordDiary: get('diary', 'exportWord', { file: true }),

  updateMood: post('mood', 'appUpdate'),
  listMood: post('mood', 'appList'),
  deleteMood: postId('mood', 'appDelete'),
  listMoodWeekList: post('mood', 'appWeekList'),

  updateMemo: post('memo', 'appUpdate', { large: true }),
  listMemo: get('memo', 'appList'),
  hisListMemo: get('memo', 'appHistory'),
  detailMemo: getId('memo', 'detail'),
  deleteMemo: postId('memo', 'appDelete'),

  updateMemoType: post('memoType', 'appUpdate'),
  listMemoType: get('memoType', 'appList'),
  sortMemoType: post('memoType', 'appSort'),
  deleteMemoType: postId('memoType', 'appDelete'),

  updateHabit: post('habit', 'appUpdate'),
  updateHabitStatus: post('habit', 'appUpdateStatus', { writes: true }),
  listHabit: get('habit', 'appList'),
  listHabitCountByTime: post('habit', 'appCountByTime'),
  sortHabit: post('habit', 'appSort'),
  deleteHabit: postId('habit', 'appDelete'),
  countByTypeHabit: post('habit', 'appCountByType'),
  countByYearHabit: post('habit', 'appCountByYear'),
  detailHabit: get('habit', 'getHabitDetail'),
  listHabitWeekAndMonthList: post('habit', 'appWeekAndMonthList'),

  updateHabitLog: post('habitLog', 'appUpdate'),
  deleteHabitLog: postId('habitLog', 'appDelete'),

  updateTarget: post('target', 'appUpdate'),
  listTarget: get('target', 'appList'),
  detailTarget: getId('target', 'detail'),
  deleteTarget: postId('target', 'appDelete'),
  listTargetMonthList: post('target', 'appTargetMonthList'),

  updateTargetLog: post('targetLog', 'appUpdate'),
  listTargetLog: get('targetLog', 'appList'),
  deleteTargetLog: postId('targetLog', 'appDelete'),
  updateTargetLogRemark: post('targetLog', 'appUpdateRemark', { writes: true }),

  updateWish: post('wish', 'appUpdate'),
  listWish: get('wish', 'appList'),
  deleteWish: postId('wish', 'appDelete'),

  updateWishSub: post('wishSub', 'appUpdate'),
  listWishSub: get('wishSub', 'appList'),
  deleteWishSub: postId('wishSub', 'appDelete'),

  listThing: post('thing', 'appList'),
  appSortThing: post('thing', 'appSort'),
  updateThing: post('thing', 'appUpdate'),
  countThing: post('thing', 'appCount'),
  deleteThing: getId('thing', 'appDelete'),

  listThingRecord: post('thingRecord', 'appList'),
  updateThingRecord: post('thingRecord', 'appUpdate'),
  deleteThingRecord: getId('thingRecord', 'appDelete'),

  updateBill: post('bill', 'appUpdate'),
  listBill: get('bill', 'appList'),
  detailBill: getId('bill', 'detail'),
  countByTimeBill: post('bill', 'appCountByTime'),
  countByItemBill: post('bill', 'appCountByItem'),
  deleteBill: postId('bill', 'appDelete'),
  exportBill: post('bill', 'appExport', { file: true }),
  listBillCountForReview: post('bill', 'appCountForReview'),

  updateBillType: post('billType', 'appUpdate'),
  listBillType: get('billType', 'appList'),
  deleteBillType: postId('billType', 'appDelete'),
  appSortBillType: post('billType', 'appSort'),

  updateBillBook: post('billBook', 'appUpdate'),
  listBillBook: post('billBook', 'appList'),
  deleteBillBook: getId('billBook', 'appDelete'),
  setBillBookDefault: post('billBook', 'appChecked', { writes: true }),

  listAssets: post('assets', 'appList'),
  appSortAssets: post('assets', 'appSort'),
  listAccountList: post('assets', 'appAccountList'),
  detailAssets: get('assets', 'appDetail'),
  updateAssets: post('assets', 'appUpdate'),
  deleteAssets: getId('assets', 'appDelete'),

  listBankAssets: post('bankAssets', 'appList'),
  appSortBankAssets: post('bankAssets', 'appSort'),
  updateBankAssets: post('bankAssets', 'appUpdate'),
  deleteBankAssets: get('bankAssets', 'appDelete'),
  detailBankAssets: get('bankAssets', 'appDetail'),

  listBankAssetsDetail: post('bankAssetsDetail', 'appList'),
  updateBankAssetsDetail: post('bankAssetsDetail', 'appUpdate'),
  transferBankAssetsDetail: post('bankAssetsDetail', 'appTransfer', { writes: true }),
  deleteBankAssetsDetail: get('bankAssetsDetail', 'appDelete'),

  updateEvent: post('event', 'appUpdate'),
  listEvent: get('event', 'appList'),
  deleteEvent: postId('event', 'appDelete'),

  updateEventRecord: post('eventRecord', 'appUpdate', { large: true }),
  listEventRecord: post('eventRecord', 'appList'),
  detailEventRecord: get('eventRecord', 'appDetail'),
  deleteEventRecord: getId('eventRecord', 'appDelete'),

  updateTime: post('time', 'appUpdate'),
  listTimeList: post('time', 'appList'),
  deleteTime: getId('time', 'appDelete'),
  listTimeAppCount: post('time', 'appCount'),

  listDrinkTarget: post('drinkTarget', 'appList'),
  updateDrinkTarget: post('drinkTarget', 'appUpdate'),

  listDrinkLog: post('drinkLog', 'appList'),
  deleteDrinkLog: getId('drinkLog', 'appDelete'),
  updateDrinkLog: post('drinkLog', 'appUpdate'),
  AppCountDrink: post('drinkLog', 'appCount'),

  listMeals: post('meals', 'appList'),
  countMeals: post('meals', 'appCount'),
  updateMeals: post('meals', 'appUpdate', { large: true }),
  detailsMeals: get('meals', 'appDetail'),
  deleteMeals: get('meals', 'appDelete'),
  discernMeals: post('meals', 'discern', { picture: true }),
  appListByWeekMeals: post('meals', 'appListByWeek'),

  listStool: post('stool', 'appList'),
  countStool: post('stool', 'appCount'),
  updateStool: post('stool', 'appUpdate'),
  deleteStool: getId('stool', 'appDelete'),

  listSleep: post('sleep', 'appList'),
  updateSleep: post('sleep', 'appUpdate'),
  deleteSleep: get('sleep', 'appDelete'),

  updateWeight: post('weight', 'appUpdate'),
  listWeight: get('weight', 'appList'),
  deleteWeight: postId('weight', 'appDelete'),
  listWeightList: post('weight', 'appWeightList'),

  updateHeight: post('height', 'appUpdate'),
  setHeightDefault: post('height', 'appChecked', { writes: true }),
  listHeight: get('height', 'appList'),
  deleteHeight: postId('height', 'appDelete'),

  updateGirth: post('girth', 'appUpdate'),
  listGirth: get('girth', 'appList'),
  deleteGirth: postId('girth', 'appDelete'),

  updateMenstrualRecords: post('menstrualRecords', 'appUpdate'),
  detailMenstrualRecords: get('menstrualRecords', 'detail'),
  listMenstrualRecords: get('menstrualRecords', 'appList'),
  listMenstrualRecordsCountList: get('menstrualRecords', 'appCountList'),

  updateMenstrual: post('menstrual', 'appUpdate'),
  appMenstrualReset: post('menstrual', 'appReset', { writes: true }),
  listMenstrual: get('menstrual', 'appList'),

  listMenstrualForecast: get('menstrualForecast', 'appList'),

  listPlan: post('plan', 'appList'),
  updatePlan: post('plan', 'appUpdate'),
  deletePlan: getId('plan', 'appDelete'),
  appCountPlan: post('plan', 'appCount'),

  listPlanDetail: post('planDetail', 'appList'),
  updatePlanDetail: post('planDetail', 'appUpdate'),
  deletePlanDetail: getId('planDetail', 'appDelete'),
  listPlanLogDetail: post('planDetail', 'appLog'),

  updatePlanLog: post('planLog', 'appUpdate'),

  listPlanDetailLog: post('planDetailLog', 'appList'),
  updatePlanDetailLog: post('planDetailLog', 'appUpdate'),
  deletePlanDetailLog: getId('planDetailLog', 'appDelete'),

  listGrade: post('grade', 'appList'),
  deleteGrade: getId('grade', 'appDelete'),
  updateGrade: post('grade', 'appUpdate'),
  detailGrade: get('grade', 'appDetail'),

  listGradePerson: post('gradePerson', 'appList'),
  deleteGradePerson: get('gradePerson', 'appDelete'),
  updateGradePerson: post('gradePerson', 'appUpdate'),

  listBook: post('book', 'appList'),
  listBookCount: post('book', 'appCount'),
  detailBook: get('book', 'appDetail'),
  deleteBook: getId('book', 'appDelete'),
  updateBook: post('book', 'appUpdate'),
  appByCategoryBook: post('book', 'appByCategory'),
  getBookByISBN: get('book', 'appIsbn'),
  searchBooks: get('book', 'appSearch'),
  getBookDetail: get('book', 'appWork'),
  getBookCover: get('book', 'appCover'),

  listBookRecords: post('bookRecords', 'appList'),
  deleteBookRecords: getId('bookRecords', 'appDelete'),
  updateBookRecords: post('bookRecords', 'appUpdate', { large: true }),

  listBookLog: post('bookLog', 'appList'),
  deleteBookLog: getId('bookLog', 'appDelete'),
  updateBookLog: post('bookLog', 'appUpdate'),
  AppCountBook: post('bookLog', 'appCount'),
  appProgressBook: get('bookLog', 'appProgress'),

  listVideo: post('video', 'appList'),
  updateVideo: post('video', 'appUpdate'),
  detailsVideo: get('video', 'appDetail'),
  deleteVideo: get('video', 'appDelete'),
  appCountVideo: post('video', 'appCount'),

  listVideoLog: post('videoLog', 'appList'),
  updateVideoLog: post('videoLog', 'appUpdate'),
  deleteVideoLog: get('videoLog', 'appDelete'),

  updateExpense: post('expense', 'appUpdate'),
  listExpense: get('expense', 'appList'),
  deleteExpense: postId('expense', 'appDelete'),

  updateExpenseType: post('expenseType', 'appUpdate'),
  listExpenseType: get('expenseType', 'appList'),
  deleteExpenseType: postId('expenseType', 'appDelete'),

  updateGift: post('gift', 'appUpdate'),
  listGift: get('gift', 'appList'),
  appCountByNameGift: post('gift', 'appCountByName'),
  deleteGift: postId('gift', 'appDelete'),

  updateGiftBook: post('giftBook', 'appUpdate'),
  listGiftBook: get('giftBook', 'appList'),
  deleteGiftBook: postId('giftBook', 'appDelete'),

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
  deleteAccount: postId('account', 'appRemove', { writes: true }),

  listAddress: get('address', 'appList'),
  updateAddress: post('address', 'appUpdate'),
  deleteAddress: postId('address', 'appDelete'),
  mapTiles: get('address', 'appTiles'),

  updateLink: post('link', 'appUpdate'),
  listLink: get('link', 'appList'),
  deleteLink: postId('link', 'appDelete'),

  updateBank: post('bank', 'appUpdate'),
  listBank: get('bank', 'appList'),
  deleteBank: postId('bank', 'appDelete'),

  updateCard: post('card', 'appUpdate'),
  batchAddCard: post('card', 'batchAdd', { loading: true, large: true, writes: true }),
  listCard: get('card', 'appList'),
  deleteCard: postId('card', 'appDelete'),
  batchDeleteCard: get('card', 'appDeleteMore', { writes: true }),

  listMemberCard: post('memberCard', 'appList'),
  updateMemberCard: post('memberCard', 'appUpdate'),
  appShowCountMemberCard: get('memberCard', 'appShowCount'),
  detailsMemberCard: get('memberCard', 'appDetail'),
  deleteMemberCard: getId('memberCard', 'appDelete'),

  listMemberCardLog: post('memberCardLog', 'appList'),
  updateMemberCardLog: post('memberCardLog', 'appUpdate'),
  appRechargeMemberCardLog: post('memberCardLog', 'appRecharge', { writes: true }),
  deleteMemberCardLog: getId('memberCardLog', 'appDelete'),

  listMemberType: post('memberType', 'appList'),
  updateMemberType: post('memberType', 'appUpdate'),
  deleteMemberType: getId('memberType', 'appDelete'),

  appShowCountMemberAccount: get('memberAccount', 'appShowCount'),
  listMemberAccount: post('memberAccount', 'appList'),
  updateMemberAccount: post('memberAccount', 'appUpdate'),
  detailsMemberAccount: get('memberAccount', 'appDetail'),
  deleteMemberAccount: getId('memberAccount', 'appDelete'),

  listMemberAccountLog: post('memberAccountLog', 'appList'),
  updateMemberAccountLog: post('memberAccountLog', 'appUpdate'),
  deleteMemberAccountLog: getId('memberAccountLog', 'appDelete'),

  listLeftScoreList: post('points', 'appList'),
  updateLeftScore: post('points', 'appUpdate'),
  deleteLeftScore: getId('points', 'appDelete'),
  listLeftScoreAppByEvents: get('points', 'appByEvents'),
  sortPoints: post('points', 'appSort'),

  listPointsGoodsList: post('pointsGoods', 'appList'),
  updatePointsGoods: post('pointsGoods', 'appUpdate'),
  deletePointsGoods: getId('pointsGoods', 'appDelete'),
  listPointsGoodsAppByEvents: get('pointsGoods', 'appByEvents'),

  listLeftPersonList: post('pointsPerson', 'appList'),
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

  appExchange: post('pointsRecord', 'appExchange', { writes: true }),
  appExchangeList: post('pointsRecord', 'appList'),
  updateRecords: post('pointsRecord', 'appUpdate'),
  deleteRecords: getId('pointsRecord', 'appDelete'),

  listSportTypeTemplate: post('sportType', 'appTemplateList'),
  listSportType: post('sportType', 'appList'),
  importSportTypeTemplate: post('sportType', 'appImportTemplate', { writes: true }),
  updateSportType: post('sportType', 'appUpdate'),
  deleteSportType: get('sportType', 'appDelete'),

  listSportPlanAll: post('sportPlan', 'appAllList'),
  updateSportPlan: post('sportPlan', 'appUpdate'),
  detailsSportPlan: get('sportPlan', 'appDetail'),
  deleteSportPlan: get('sportPlan', 'appDelete'),

  listSportPlanDetail: post('sportPlanDetail', 'appList'),
  updateSportPlanDetail: post('sportPlanDetail', 'appUpdate'),
  deleteSportPlanDetail: get('sportPlanDetail', 'appDelete'),

  listSportLog: post('sportLog', 'appList'),
  countSportLog: post('sportLog', 'appCount'),
  updateSportLog: post('sportLog', 'appUpdate'),
  detailsSportLog: get('sportLog', 'appDetail'),
  deleteSportLog: get('sportLog', 'appDelete'),

  listRecipeType: post('recipeType', 'appList'),
  appTemplateListRecipeType: post('recipeType', 'appTemplateList'),
  appBatchUpdateRecipeType: post('recipeType', 'appBatchUpdate', { writes: true }),
  updateRecipeType: post('recipeType', 'appUpdate'),
  deleteRecipeType: get('recipeType', 'appDelete'),
  appRecipeSortType: post('recipeType', 'appSort'),

  listRecipeMaterials: post('recipeMaterials', 'appList'),
  appTemplateRecipeMaterials: post('recipeMaterials', 'appTemplateList'),
  appBatchUpdateRecipeMaterials: post('recipeMaterials', 'appBatchUpdate', { large: true, writes: true }),
  updateRecipeMaterials: post('recipeMaterials', 'appUpdate'),
  deleteRecipeMaterials: get('recipeMaterials', 'appDelete'),

  listRecipe: post('recipe', 'appList'),
  appTemplateListRecipe: post('recipe', 'appTemplateList'),
  appBatchUpdateRecipe: post('recipe', 'appBatchUpdate', { large: true, writes: true }),
  updateRecipe: post('recipe', 'appUpdate', { large: true }),
  detailsRecipe: get('recipe', 'appDetail'),
  deleteRecipe: get('recipe', 'appDelete'),

  listRecipePlan: post('recipePlan', 'appList'),
  updateRecipePlan: post('recipePlan', 'appUpdate'),
  appDoneRecipePlan: post('recipePlan', 'appDone', { writes: true }),
  appCancelRecipePlan: post('recipePlan', 'appCancel', { writes: true }),
  deleteRecipePlan: get('recipePlan', 'appDelete'),

  listSpace: get('space', 'appList'),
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

  listClothes: post('clothes', 'appList'),
  deleteClothes: getId('clothes', 'appDelete'),
  updateClothes: post('clothes', 'appUpdate'),
  detailClothes: get('clothes', 'appDetail'),

  listClothesMatch: post('clothesMatch', 'appList'),
  deleteClothesMatch: getId('clothesMatch', 'appDelete'),
  updateClothesMatch: post('clothesMatch', 'appUpdate'),
  detailClothesMatch: get('clothesMatch', 'appDetail'),

  listClothesRecord: post('clothesRecord', 'appList'),
  updateClothesRecord: post('clothesRecord', 'appUpdate'),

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

  listWorkShift: post('workShift', 'appList'),
  updateWorkShift: post('workShift', 'appUpdate'),
  deleteWorkShift: get('workShift', 'appDelete'),

  listWorkRule: post('workRule', 'appList'),
  updateWorkRule: post('workRule', 'appUpdate'),
  detailsWorkRule: get('workRule', 'appDetail'),
  deleteWorkRule: get('workRule', 'appDelete'),

  listWorkDayCalculate: post('workDay', 'appCalculate', { writes: true }),
  listWorkDay: post('workDay', 'appList'),
  updateWorkDay: post('workDay', 'appUpdate'),
  listWorkDayCount: post('workDay', 'appCount'),

  listWorkHours: post('workHours', 'appList'),
  updateWorkHours: post('workHours', 'appUpdate'),
  detailsWorkHours: get('workHours', 'appDetail'),
  deleteWorkHours: get('workHours', 'appDelete'),
}

export type Operations = typeof operations
export type OperationName = keyof Operations

export const operationPath = ({ kind, end }: Operation) => `modules/${kind}/${end}`
