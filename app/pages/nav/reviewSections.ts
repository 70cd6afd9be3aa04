import { type Member, unitOf } from '@model/books/weight'
import type { Period } from '@model/period'
import type { Component } from 'vue'
import type { Drawing } from '@/components/drawings'
import { $api } from '@/utils/api'
import type { Envelope } from '@/utils/requset'
import ReviewBills from './ReviewBills.vue'
import ReviewCounters from './ReviewCounters.vue'
import ReviewHabits from './ReviewHabits.vue'
import ReviewMatters from './ReviewMatters.vue'
import ReviewMoodMonth from './ReviewMoodMonth.vue'
import ReviewMoodWeek from './ReviewMoodWeek.vue'
import ReviewTargets from './ReviewTargets.vue'
import ReviewWeight from './ReviewWeight.vue'

interface Question {
  userId: number
  reviewTime: Period['day']
  /** The family member whose weight is shown. */
  member?: Member
}

/** One card of the review. */
export interface Section<T = unknown> {
  title: string
  drawing: Drawing
  /** The book that has to be switched on. */
  book?: string
  /** The card is also shown if there are no records. */
  stays?: boolean
  load(question: Question): Promise<Envelope<T>>
  hasRecords(summary: T): boolean
  /** Shown after the title. */
  note?(summary: T, member?: Member): string
  /** Shows the `summary`. */
  body: Component
}

const section = <T>(one: Section<T>): Section => one
const hasRows = (rows: readonly unknown[]) => rows.length > 0
const counted = (rows: readonly unknown[]) => `${rows.length}个`

const mood = { drawing: 'smiling-face-with-smiling-eyes', book: '心情', stays: true } as const

const sectionsOf = (queryType: 1 | 2): Section[] => [
  queryType === 1
    ? section({
        ...mood,
        title: '心情记录',
        load: ({ userId, reviewTime }) => $api.listMoodWeekList({ userId, reviewTime }),
        hasRecords: (days) => days.some(({ id }) => id),
        body: ReviewMoodWeek,
      })
    : section({
        ...mood,
        title: '心情统计',
        load: ({ userId, reviewTime }) => $api.listMood({ userId, params: { time: reviewTime.slice(0, 7) } }),
        hasRecords: hasRows,
        note: (moods) => `共${moods.length}条`,
        body: ReviewMoodMonth,
      }),
  section({
    title: '目标进度',
    drawing: 'bullseye',
    book: '目标',
    load: ({ userId, reviewTime }) => $api.listTargetMonthList({ userId, queryMonth: queryType, reviewTime }),
    hasRecords: hasRows,
    note: queryType === 1 ? counted : undefined,
    body: ReviewTargets,
  }),
  section({
    title: '习惯打卡',
    drawing: 'seedling',
    book: '习惯',
    load: ({ userId, reviewTime }) => $api.listHabitWeekAndMonthList({ userId, queryType, reviewTime }),
    hasRecords: hasRows,
    note: queryType === 1 ? counted : undefined,
    body: ReviewHabits,
  }),
  section({
    title: '事项完成',
    drawing: 'clipboard',
    load: ({ userId, reviewTime }) => $api.listMatterList({ userId, queryType, reviewTime }),
    hasRecords: hasRows,
    body: ReviewMatters,
  }),
  section({
    title: '记事件',
    drawing: 'pushpin',
    book: '记事件',
    load: ({ userId, reviewTime }) => $api.countThing({ userId, queryType, queryTime: reviewTime, status: 0 }),
    hasRecords: hasRows,
    body: ReviewCounters,
  }),
  section({
    title: '体重记录',
    drawing: 'balance-scale',
    book: '记体重',
    stays: true,
    load: ({ userId, reviewTime, member }) => $api.listWeightList({ userId, reviewTime, personId: member?.id, queryType, unit: 'kg' }),
    hasRecords: hasRows,
    // This is always in kilograms. A user whose log is in jin would otherwise expect twice the number.
    note: (_, member) => (member && unitOf(member) !== 'kg' ? '单位：kg' : ''),
    body: ReviewWeight,
  }),
  section({
    title: '收支记录',
    drawing: 'money-bag',
    book: '记账',
    stays: true,
    load: ({ userId, reviewTime }) => $api.listBillCountForReview({ userId, queryType, reviewTime }),
    hasRecords: ({ disburseList, receivedList }) => [disburseList, receivedList].some((days) => Object.values(days).some(Boolean)),
    body: ReviewBills,
  }),
]

/** The two pages of the tab. */
export const REVIEWS = [
  { value: 0, queryType: 1, text: '周复盘', none: '这一周还没有记录', sections: sectionsOf(1) },
  { value: 1, queryType: 2, text: '月复盘', none: '这个月还没有记录', sections: sectionsOf(2) },
] as const
export type Review = (typeof REVIEWS)[number]
