import type { Asset, AssetList, MoneyAccount, MoneyAccountList, PayingAccount } from './books/asset/asset'
import type { FinanceProduct } from './books/asset/finance'
import type { Bill, BillDayGroup, BillItemTotals, BillTimeTotals } from './books/bill/bill'
import type { billBook } from './books/bill/billBook'
import type { billType } from './books/bill/billType'
import type { RecordOf } from './fields'
import type { DayRing, calendarEvent } from './calendarEvent'
import type { diary } from './books/diary'
import type { Feature, FeatureRow, ViewRow } from './feature'
import type { link } from './books/website'
import type { Matter, MatterLog, dayView, matterType } from './books/tarbar/matter'
import type { DaySchedule, Schedule, ScheduleCount, ScheduleLog } from './books/tarbar/schedule'
import type { Notice, Suggestion } from './service'
import type { memo, memoType, memoVersion } from './books/memo'
import type { type } from './type'
import type { Operations } from './operations'
import type { about, commonInfo, icon, userSet, warn } from './system'
import type { Profile, SignedInUser } from './account'

/** The record that each kind's operations take and answer; one line a kind. */
export interface Kinds {
  about: RecordOf<typeof about>
  assets: Asset
  bankAssets: MoneyAccount
  bankAssetsDetail: FinanceProduct
  bill: Bill
  billBook: RecordOf<typeof billBook>
  billType: RecordOf<typeof billType>
  calendarEvent: RecordOf<typeof calendarEvent>
  commonInfo: RecordOf<typeof commonInfo>
  dayView: RecordOf<typeof dayView>
  diary: RecordOf<typeof diary>
  feature: Feature
  icon: RecordOf<typeof icon>
  link: RecordOf<typeof link>
  matter: Matter
  matterType: RecordOf<typeof matterType>
  schedule: Schedule
  scheduleLog: ScheduleLog
  serviceNotice: Notice
  serviceUser: Profile
  memo: RecordOf<typeof memo>
  memoType: RecordOf<typeof memoType>
  memoVersion: RecordOf<typeof memoVersion>
  type: RecordOf<typeof type>
  userSuggest: Suggestion
  userSet: RecordOf<typeof userSet>
  warn: RecordOf<typeof warn>
}

/** Operations whose answer isn't the usual one of their end; one line an operation. */
interface Answers {
  detailBankAssets: { bankAssets: MoneyAccount; bankAssetsDetails: FinanceProduct[]; bills: Bill[] }
  listAccountList: { list: PayingAccount[] }
  listAssets: AssetList
  listBankAssets: MoneyAccountList
  appChangeSchedule: number
  appScheduleCount: ScheduleCount[]
  appQrCode: { uuid: string; secret: string }
  appQrCodeResult: SignedInUser | null
  getAppUnReadNotice: number
  appView: ViewRow[]
  calendarFeed: string
  countByItemBill: BillItemTotals
  countByTimeBill: BillTimeTotals
  exportBill: Blob
  exportWordDiary: Blob
  listBill: BillDayGroup[]
  listBillCountForReview: Pick<BillTimeTotals, 'disburseList' | 'receivedList'>
  getScheduleAppAll: Schedule[]
  placeOfDiary: string | null
  hisListMemo: Kinds['memoVersion'][]
  listFeatureNew: FeatureRow[]
  listMatterList: MatterLog[]
  listSchedule: DaySchedule[]
  listVisitor: FeatureRow[]
  listDayRings: DayRing[]
  loginMail: SignedInUser
  qqLogin: SignedInUser
  renewCalendarFeed: string
  wxLogin: SignedInUser
}

/** What an operation answers: a list, one record, or the id that a save wrote. */
export type Answer<N extends keyof Operations> = N extends keyof Answers
  ? Answers[N]
  : Operations[N]['end'] extends 'appUpdate' | 'appAdd' | 'appEdit'
    ? number
    : Operations[N]['kind'] extends infer K extends keyof Kinds
      ? Operations[N]['end'] extends 'appList'
        ? Kinds[K][]
        : Operations[N]['end'] extends 'appDetail' | 'detail'
          ? Kinds[K]
          : unknown
      : // A kind that isn't declared yet.
        any
