/**
 * Every screen that has an address. The address is also the path of the screen's file (pages/website/listWebsite.vue), which is
 * loaded when the screen is first opened.
 */
export const folders = {
  'pages/index': 'index',
  'pages/login': 'login register forgetpwd',
  'pages/nav': 'matter view replay me',
  'pages/address': 'addAddress listAddress',
  'pages/countdownDay':
    'addCountdownDay countdownDayDetail archiveCountdownDay countdownDayBg countdownRecord addCountdownRecord listCountdownDay countdownDayAvatarFix remind',
  'pages/website': 'addWebsite listWebsite',
  'pages/bankCard': 'addBankCard listBankCard',
  'pages/businessCard': 'addBusinessCard cloudBussinessCard localBussinessCard userDetail listBusinessCard',
  'pages/account': 'addAccount listAccount',
  'pages/mood': 'addMood hisMood listMood',
  'pages/bill': 'addBill listBillItems billDetail accountManager addAccount listBill addBillClass count listBillClass billCanlendar',
  'pages/target': 'addTarget listTarget archive targetDetail targetTimeAxis remind targetBg',
  'pages/portionMoney': 'addPortionMoney addRitesBook count countDetail listRedBag listPortionMoney listRitesBook',
  'pages/habit': 'addHabit habitDetail archiveHabit listHabit count countDetail countYearDetail',
  'pages/tarbar':
    'archiveTimeLine matterCount matterList addTimeLine timeLineDetail matterHistory matterDetail showFuncViewDay showFuncViewWeek showFuncViewMonth showFuncReplayWeek showFuncReplayMonth hisReplay setting',
  'pages/schoolTimetable': 'listSchoolTimetable schoolTimetableManager addCourse classSection remind addSchoolTimetable',
  'pages/me':
    'meFunction theme news newsDetail about meService meServiceHis deskList agreement remindSound meDetail avatarFix meWinScan userManual userManualList',
  'my-components/webview': 'webview',
  'my-components/popup': 'my-popup',
  'my-components/canvasToImage': 'canvasToImage',
  'my-components/mind': 'mind',
  'pages/auntie': 'listAuntie auntieManager auntieIntro auntieStart count countYear remind',
  'pages/space':
    'addSpace addSpaceGoods goodsLog goodsDetail archiveGoods listSpace listSpacePageSize listSpaceItem listHome listSpaceList addHome overtimeSpace searchSpace listSpaceClass addSpaceClass',
  'pages/common': 'recordReader lock listClass addClass remind',
  'pages/memo': 'addMemo memoDetail addMemoClass listMemoClassList listMemo template templateDetail remind',
  'pages/diary':
    'addDiary calendarRecord addDiaryNew addDiaryFinal diaryDetail listDiary listDiaryHis recycle export template templateDetail',
  'pages/mind': 'listMind mindWeb recycle tempate',
  'pages/weight': 'listWeight hisWeight calendarWeight weightPeople addWeightPeople',
  'pages/bodyCircumference': 'addBodyCircumference listBodyCircumference hisBodyCircumference',
  'pages/billReimbursement': 'billReimbursement addReimbursement addClass listClass',
  'pages/wish': 'wishLists wishChildLists addWish addWishChild',
  'pages/drink': 'addDrink listDrink remind drinkCount drinkCountDetail addDrinkClass listDrinkClass drinkTarget calendarRecord',
  'pages/sleep': 'listSleep sleepCount sleepKnowledge',
  'pages/fixClass': 'listFixClass',
  'pages/loveTime': 'loveTime listClass addClass count addLoveTime',
  'pages/score':
    'listMainScore listMainScoreNew leftScoreList addScoreList listGoodClass leftGoodsList addGoodList activityChooseScoreList activityChooseGoodsList activityPeopleList activityScoreList leftMeActivityList leftActivityList addActivity personGoodsList personGoodsExchangeRecords personGetScoreList addPeopleList leftMyCode activityGoodsList addGoodClass',
  'pages/markTimes': 'addMarkTimes listMarkTimes countMarkTimes trendMarkTimes checkTimes archiveMarkTimes',
  'pages/studyPlan':
    'listStudyPlan addStudyPlanDetail archiveStudyPlanList listStudyPlanNew studyPlanDetail studyCalTime todaySummary timeList count countMap addStudyPlan listClass addClass archiveStudyPlanDetail',
  'pages/saveMoney': 'addSaveMoney archiveMoneyBookList saveMoneyBookDetail saveMoneyList',
  'pages/wardrobe':
    'wardrobeList matchList wardrobeDetail matchDetail calendarRecord addWardrobeList addMatchList chooseCalendarRecord chooseCalendarSingleRecord searchClothes searchMatch chooseSingleForMatch matchImages',
  'pages/grade': 'listGrade addGrade gradeDetail countGrade person',
  'pages/read':
    'bookShelf bookCount bookCalendar bookShelfMin readNote addReadNote readProcess addReadProcess addBook bookDetail bookOnline bookOnlineDetail',
  'pages/eat': 'addEat eatDetail listEat calendarRecord weekCalendarRecord',
  'pages/sport': 'listSport sportCheckin sportCalendar sportStats sportTypes sportPlans sportPlanManager sportReminders',
  'pages/asset': 'listAssetPageSize addAsset detailAsset detailBankAsset listBankAssetsDetail addBankAssetsDetail',
  'pages/poop': 'addPoop listPoop calendarPoop indexPoop',
  'pages/growth': 'indexGrowth addGrowth',
  'pages/card': 'addCard listCard detailCard addCardLog addXnCard addMemberType listMemberType addXnCardLog detailXnCard',
  'pages/noteat': 'noteat',
  'pages/travel': 'listTravel tripPlan tripPreview tripCount',
  'pages/work': 'listWork workCalendar workAdd userManager classManager',
  'pages/classManager': 'workCalendar listWorkShift listWorkRule addWorkRule listWorkHours addWorkHours countWorkDay countWorkHours',
  'pages/competition': 'listCompetition hisCompetition',
  'pages/media': 'listMedia addMedia mediaStats mediaCalendar mediaDetail',
  'pages/tenday': 'summary review tendayList',
  'pages/game': 'gameIndex otomeEdit otomeDetail otomeCharList otomeCharEdit mobileEdit mobileDetail mobileCharList mobileCharEdit',
  'pages/recipe':
    'listRecipe detailRecipe library addRecipe listPlan shopping listClass addClass materials materialsTemp viewPlan listClassTemp listRecipeTemp',
  'pages/stamp': 'listStamp addStamp detailStamp calendarStamp',
} as const

type Words<Text> = Text extends `${infer First} ${infer Rest}` ? First | Words<Rest> : Text
/** The address of a screen. An address from outside has to be checked with `isScreen`. */
export type Address = { [F in keyof typeof folders]: `/${F}/${Words<(typeof folders)[F]>}` }[keyof typeof folders]

export const routes = new Set(Object.entries(folders).flatMap(([folder, names]) => names.split(' ').map((name) => `/${folder}/${name}`)))

export const HOME = '/pages/index/index'
export const SIGN_IN = '/pages/login/login'
export const LOCK = '/pages/common/lock'

/** The five tabs. They replace each other, and are never opened above another screen. */
export const tabs = [
  { path: HOME, text: '应用', glyph: 'squares-four' },
  { path: '/pages/nav/matter', text: '事项', glyph: 'calendar-check' },
  { path: '/pages/nav/view', text: '视图', glyph: 'chart-pie-slice' },
  { path: '/pages/nav/replay', text: '复盘', glyph: 'arrows-clockwise' },
  { path: '/pages/nav/me', text: '我的', glyph: 'user-circle' },
] as const
/**
 * Whether the router can show it. The lock also has an address, but it isn't opened like a screen. It covers all of them and
 * appears by itself.
 */
export const isScreen = (path: string): path is Address => routes.has(path) && path !== LOCK
export const isTab = (path: string) => tabs.some((tab) => tab.path === path)

/** Screens that reload when the user pulls them down. */
const pullable = new Set(
  `countdownDay/archiveCountdownDay mood/hisMood portionMoney/listRedBag address/listAddress countdownDay/listCountdownDay website/listWebsite
   bankCard/listBankCard businessCard/listBusinessCard account/listAccount mood/listMood bill/listBill portionMoney/listPortionMoney
   target/listTarget space/archiveGoods tarbar/matterList`
    .split(/\s+/)
    .map((path) => `/pages/${path}`),
)
/** Screens that are light in every theme, and so are the dialogs above them. */
export const isAlwaysLight = (path: string) => path === '/pages/noteat/noteat' || path.startsWith('/pages/login/')
export const canPull = (path: string) => pullable.has(path)
