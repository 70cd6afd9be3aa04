import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Girth, MEASURES, compareTableRows, summaryOf } from '../model/books/bodyCircumference'
import type { DayRow } from '../model/books/classManager'
import { calendarTag, dayStatistics, monthTotals } from '../model/books/classManager/figures'
import { type Meal, heatOf } from '../model/books/eat/meals'
import { type Dish, heatPair } from '../model/books/recipe/plan'
import { type ShownLog, itemDone, logOf } from '../model/books/sport/logs'
import { plansOn } from '../model/books/sport/plans'
import { DEFAULT_GOAL } from '../model/books/sleep/goal'
import { buildDailySleepData } from '../model/books/sleep/statistics'
import { daysFrom } from '../model/day'
import type { OperationName } from '../model/operations'
import { type TestHouse, openTestHouse } from './testHouse'

/*
 * The same facts must lead to the same state in whatever order they are entered, and undoing everything must lead back to the
 * start. Each book whose totals and states follow from its entries has a story here: its facts, and what the user sees of them.
 */

type Ask = (name: OperationName, data?: object, id?: number) => Promise<any>
interface Story {
  /** What is there before the facts are entered. The other functions get what it returns. */
  begin?: (ask: Ask) => Promise<any>
  /** Each enters one fact at the time when the user learns of it, and returns a function that undoes it. */
  facts: ((ask: Ask, ground: any) => Promise<() => Promise<unknown>>)[]
  /** Without ids and times of saving, which may differ. */
  state: (ask: Ask, ground: any) => Promise<unknown>
}

const remove = (ask: Ask, name: OperationName, id: number) => () => ask(name, { id }, id)

/** The time when the facts are entered. What is there before them may have started earlier. */
const NOW = '2026-03-14 09:30:00'

/** Changes fields of a record, and changes them back. */
const changed =
  (name: OperationName, values: object, before: object): Story['facts'][number] =>
  async (ask, { id }) => {
    await ask(name, { id, ...values })
    return () => ask(name, { id, ...before })
  }

/** Enters a record, and deletes it again. */
const entered =
  (name: OperationName, undo: OperationName, values: object): Story['facts'][number] =>
  async (ask, ground) =>
    remove(ask, undo, await ask(name, { ...ground, ...values }))

const stories: Record<string, Story> = {
  'nights, one of them both timed and typed in, as well as drinks, visits, meals and weights': {
    begin: async (ask) => ({ personId: await ask('updateHeight', { name: '我', height: 170 }) }),
    facts: [
      ...[
        ['2026-03-10 23:00', '2026-03-11 07:00'],
        ['2026-03-10 23:10', '2026-03-11 07:05'],
        ['2026-03-12 00:20', '2026-03-12 06:00'],
      ].map(([startTime, endTime]) => entered('updateSleep', 'deleteSleep', { time: '2026-03-10', startTime, endTime })),
      ...[200, 0.1, 0.2].map((capacity) => entered('updateDrinkLog', 'deleteDrinkLog', { time: '2026-03-10', capacity })),
      ...[60, 300].map((duration) => entered('updateStool', 'deleteStool', { time: '2026-03-10 08:00', duration })),
      ...['07:00', '12:00'].map((clock) => entered('updateMeals', 'deleteMeals', { time: `2026-03-10 ${clock}:00`, heat: 300.1 })),
      ...['2026-03-01', '2026-03-10'].map((time, i) => entered('updateWeight', 'deleteWeight', { time, weight: 60 + i })),
    ],
    async state(ask) {
      const { ofDay } = await ask('countMeals', { day: '2026-03-10' })
      return [
        buildDailySleepData(await ask('listSleep'), DEFAULT_GOAL),
        await ask('AppCountDrink'),
        await ask('countStool', { month: '2026-03' }),
        heatOf(ofDay),
        (await ask('listWeight')).map(({ time, weight }: { time: string; weight: number }) => [time, weight]),
      ]
    },
  },
  'two periods, one of them short and the other longer than usual': {
    async begin(ask) {
      t.at('2026-01-02 08:00:00')
      const id = await ask('updateMenstrual', { days: 5, intervalDays: 28 })
      t.at(NOW)
      return { id }
    },
    facts: (
      [
        ['2026-02-03', { isMenstrual: 1 }, { isMenstrual: 0 }],
        ['2026-02-05', { goMenstrual: 1 }, { goMenstrual: 0 }],
        ['2026-02-06', { isMenstrual: 1, flowRate: 1 }, { isMenstrual: 0, flowRate: 0 }],
        ['2026-02-14', { isMenstrual: 1 }, { isMenstrual: 0 }],
        ['2026-02-16', { flowRate: 3, remark: '累' }, { flowRate: 0, remark: '' }],
        ['2026-02-19', { isMenstrual: 1 }, { isMenstrual: 0 }],
      ] as const
    )
      .map(([time, done, undone]): Story['facts'][number] => async (ask) => {
        await ask('updateMenstrualRecords', { time, ...done })
        return () => ask('updateMenstrualRecords', { time, ...undone })
      })
      .concat(changed('updateMenstrual', { days: 8, intervalDays: 30 }, { days: 5, intervalDays: 28 })),
    async state(ask) {
      const forecast = (await ask('listMenstrualForecast', { queryTime: '2026-02' })) as { type: number; menstrualRecords?: any }[]
      const days = forecast.map(({ type, menstrualRecords: day }) => [type, day?.isMenstrual, day?.flowRate || 0, day?.remark || ''].join())
      return [await ask('listMenstrualRecordsCountList', { year: '2026' }), days.map((day) => day.replace(',,', ',0,'))]
    },
  },
  'body measurements, some of them incomplete': {
    async begin(ask) {
      return { id: await ask('updateGirth', { time: '2026-03-05', waistline: 80.1, upArm: 28 }) }
    },
    facts: [
      ...[
        { time: '2026-02-28', waistline: 82.3, hipline: 95 },
        { time: '2026-03-01', hipline: 94.2, upArm: 27.9 },
        { time: '2026-03-12', waistline: 79 },
      ].map(
        (girth): Story['facts'][number] =>
          async (ask) =>
            remove(ask, 'deleteGirth', await ask('updateGirth', girth)),
      ),
      changed('updateGirth', { waistline: null }, { waistline: 80.1 }),
      changed('updateGirth', { time: '2026-02-20' }, { time: '2026-03-05' }),
    ],
    async state(ask) {
      const girths: Girth[] = await ask('listGirth')
      const rows = compareTableRows(girths).map(({ time, cells }) => [time, cells.map(({ value, change }) => [value, change])])
      return [rows, MEASURES.map((measure) => summaryOf(girths, measure))]
    },
  },
  'planned dishes that are eaten, planned again, and removed from the plan or the meal log, one of them without its recipe': {
    async begin(ask) {
      const [fish, soup, rice] = await Promise.all(['鱼', '汤', '饭'].map((name) => ask('updateRecipe', { name, heat: 100.1 })))
      const ofDeleted = await ask('updateRecipePlan', { recipeId: soup, time: '2026-03-12', type: 2 })
      await ask('deleteRecipe', { id: soup }, soup)
      return { ofDeleted, fish, rice }
    },
    facts: [
      async (ask, { ofDeleted: id }) => {
        await ask('appDoneRecipePlan', { id, syncFlag: 1 })
        return () => ask('appCancelRecipePlan', { id })
      },
      ...['2026-03-12', '2026-03-13'].map((time): Story['facts'][number] => async (ask, { fish }) => {
        const planned = () => ask('updateRecipePlan', { recipeId: fish, time, type: 2 })
        const eaten = async (id: number) => ask('appDoneRecipePlan', { id, syncFlag: 1 })
        const first = await planned()
        await eaten(first)
        await ask('deleteRecipePlan', { id: first }, first)
        const id = await planned()
        await eaten(id)
        return async () => {
          await ask('appCancelRecipePlan', { id })
          await ask('deleteRecipePlan', { id }, id)
          // It was eaten before it was planned again, so its meal stays until the user deletes it.
          const [meal] = (await ask('listMeals', { time })).filter(({ recipeId }: Meal) => recipeId === fish)
          await ask('deleteMeals', { id: meal.id }, meal.id)
        }
      }),
      async (ask, { rice }) => {
        const id = await ask('updateRecipePlan', { recipeId: rice, time: '2026-03-12', type: 2 })
        await ask('appDoneRecipePlan', { id, syncFlag: 1 })
        const [meal] = (await ask('listMeals', { time: '2026-03-12' })).filter(({ content }: Meal) => content === '饭')
        await ask('deleteMeals', { id: meal.id }, meal.id)
        return remove(ask, 'deleteRecipePlan', id)
      },
      entered('updateMeals', 'deleteMeals', { time: '2026-03-12 12:00:00', heat: 200.2 }),
    ],
    async state(ask) {
      const days = ['2026-03-12', '2026-03-13']
      const planned: Dish[][] = await Promise.all(days.map((time) => ask('listRecipePlan', { time })))
      const meals: Meal[] = await ask('listMeals', { queryMonth: '2026-03' })
      return [
        planned.map(heatPair),
        planned.flat().map(({ time, status, syncFlag, recipe }) => [time, recipe!.name, recipe!.isDeleted, status, syncFlag].join()),
        meals.map(({ time, type, content, heat }) => [time, type, content, heat].join()),
      ].map((part) => part.sort())
    },
  },
  'check-ins of a habit whose goal and rule change, and which is archived': {
    async begin(ask) {
      t.at('2026-03-02 08:00:00')
      const id = await ask('updateHabit', { name: '喝水' })
      t.at(NOW)
      return { id }
    },
    facts: [
      ...['2026-03-01', '2026-03-03', '2026-03-03', '2026-03-12'].map((time): Story['facts'][number] => async (ask, { id }) => {
        const log = await ask('updateHabitLog', { viewItemId: id, time })
        return remove(ask, 'deleteHabitLog', log)
      }),
      changed('updateHabit', { repeatNum: 2 }, { repeatNum: 1 }),
      changed('updateHabit', { repeatType: 1, repeatTime: '3' }, { repeatType: 0, repeatTime: '1,2,3,4,5,6,0' }),
      changed('updateHabitStatus', { status: 1 }, { status: 0 }),
    ],
    async state(ask, { id }) {
      const { resultDays, resultNums, versions } = await ask('detailHabit', { id })
      const [review] = await ask('listHabitWeekAndMonthList', { queryType: 2, reviewTime: '2026-03-12' })
      return { resultDays, resultNums, versions, days: review?.habitLogs }
    },
  },
  'study sessions for a task whose duration and days change': {
    async begin(ask) {
      t.at('2026-03-02 08:00:00')
      const planId = await ask('updatePlan', { name: '备考', startTime: '2026-03-01', endTime: '2026-03-31' })
      const type = await ask('updateTypeCommon', { name: '英语', category: 803 })
      const task = { planId, type, name: '背单词', startTime: '08:00', endTime: '08:30', repeatType: 1 }
      const id = await ask('updatePlanDetail', task)
      t.at(NOW)
      return { planId, id }
    },
    facts: [
      ...[
        ['2026-03-03', 30],
        ['2026-03-05', 20],
        ['2026-03-05', 10],
        ['2026-03-12', 30],
      ].map(([day, duration]): Story['facts'][number] => async (ask, { id }) => {
        const times = { startTime: `${day} 08:00:00`, endTime: `${day} 09:00:00` }
        return remove(ask, 'deletePlanDetailLog', await ask('updatePlanDetailLog', { planDetailId: id, duration, ...times }))
      }),
      changed('updatePlanDetail', { endTime: '08:45' }, { endTime: '08:30' }),
      changed('updatePlanDetail', { repeatType: 5 }, { repeatType: 1 }),
    ],
    async state(ask, { planId }) {
      const [{ process }] = await ask('listPlan')
      const days = ['2026-03-03', '2026-03-05', '2026-03-12', '2026-03-13', '2026-03-15']
      const replies = await Promise.all(days.map((queryTime) => ask('listPlanLogDetail', { planId, queryTime })))
      return { process, days: replies.map(({ planDetails, typeCount }) => [planDetails[0]?.endTime, typeCount]) }
    },
  },
  'a book that is read a second time, and given up': {
    async begin(ask) {
      t.at('2026-03-01 08:00:00')
      const id = await ask('updateBook', { name: '边城', author: '沈从文', totalPage: 300, status: 1 })
      await ask('updateBook', { id, status: 0 })
      t.at(NOW)
      return { id }
    },
    facts: [
      ...[
        ['2026-02-20', 1, 150],
        ['2026-02-27', 140, 300],
        ['2026-03-12', 1, 40],
        ['2026-03-13', 41, 60],
      ].map(([day, startPage, endPage]): Story['facts'][number] => async (ask, { id }) => {
        const log = await ask('updateBookLog', { bookId: id, time: 30, startTime: `${day} 21:00:00`, startPage, endPage })
        return remove(ask, 'deleteBookLog', log)
      }),
      changed('updateBook', { status: 3 }, { status: 0 }),
      changed('updateBook', { totalPage: 320 }, { totalPage: 300 }),
    ],
    async state(ask, { id }) {
      const { status, currentPage, finishTime } = await ask('detailBook', { id })
      const months = await Promise.all(['2026-02', '2026-03'].map((queryMonth) => ask('listBookCount', { queryMonth })))
      return [status, currentPage, finishTime, ...months.map(({ pageAll, readDays }) => [pageAll, readDays])]
    },
  },
  'a book that is finished, according to its corrected number of pages': {
    begin: async (ask) => ({ id: await ask('updateBook', { name: '边城', author: '沈从文', totalPage: 200, currentPage: 30 }) }),
    facts: [
      ...[
        ['2026-03-02', 31, 120],
        ['2026-03-12', 121, 200],
      ].map(([day, startPage, endPage]): Story['facts'][number] => async (ask, { id }) => {
        const log = await ask('updateBookLog', { bookId: id, time: 30, startTime: `${day} 21:00:00`, startPage, endPage })
        return remove(ask, 'deleteBookLog', log)
      }),
      changed('updateBook', { totalPage: 240 }, { totalPage: 200 }),
    ],
    async state(ask, { id }) {
      const { status, currentPage, finishTime } = await ask('detailBook', { id })
      const { pageAll, statusBookMap } = await ask('listBookCount', { queryMonth: '2026-03' })
      return [status, currentPage, finishTime, pageAll, statusBookMap[2].length]
    },
  },
  'a film that was watched, gets a date, and is watched again': {
    begin: async (ask) => ({ id: await ask('updateVideo', { name: '雪落之前', duration: 120, status: 1, watchDate: '2026-02-01' }) }),
    facts: [
      ...['2026-02-20', '2026-03-10', '2026-03-14'].map(
        (time, i): Story['facts'][number] =>
          async (ask, { id }) =>
            remove(ask, 'deleteVideoLog', await ask('updateVideoLog', { videoId: id, time, isEnd: i % 2, duration: 110 })),
      ),
      changed('updateVideo', { watchDate: '2026-03-01' }, { watchDate: '2026-02-01' }),
      changed('updateVideo', { duration: 90 }, { duration: 120 }),
    ],
    async state(ask, { id }) {
      const { status, watchDate } = await ask('detailsVideo', { id })
      const months = await Promise.all(['2026-02', '2026-03', '2026'].map((queryTime) => ask('appCountVideo', { queryTime })))
      return [status, watchDate, ...months.map(({ videos, timeMap }) => [videos.length, timeMap])]
    },
  },
  'a series that was wanted, watched, finished and given up': {
    begin: async (ask) => ({
      id: await ask('updateVideo', { name: '小镇食堂', type: 1, status: 2, duration: 45, totalEpisodes: 8, watchDate: '2026-02-01' }),
    }),
    facts: [
      ...[
        ['2026-02-20', 1, 0],
        ['2026-03-09', 7, 0],
        ['2026-03-10', 8, 1],
        ['2026-03-13', 2, 0],
        ['2026-03-14', 1, 0],
      ].map(([time, episode, isEnd]): Story['facts'][number] => async (ask, { id }) => {
        return remove(ask, 'deleteVideoLog', await ask('updateVideoLog', { videoId: id, time, episode, isEnd, duration: 45 }))
      }),
      changed('updateVideo', { status: 3 }, { status: 2 }),
    ],
    async state(ask, { id }) {
      const { status, currentEpisode, watchDate } = await ask('detailsVideo', { id })
      const months = await Promise.all(['2026-02', '2026-03'].map((queryTime) => ask('appCountVideo', { queryTime })))
      return [status, currentEpisode, watchDate, ...months.map(({ videos, timeMap }) => [videos.length, timeMap])]
    },
  },
  'check-ins of a sport plan whose sport, target and days change, and which ends': {
    async begin(ask) {
      t.at('2026-03-02 08:00:00')
      const [run, swim] = [await ask('updateSportType', { name: '跑步' }), await ask('updateSportType', { name: '游泳' })]
      const planId = await ask('updateSportPlan', { name: '晨练', startDate: '2026-03-02' })
      const id = await ask('updateSportPlanDetail', { planId, sportId: run, targetValue: 5, targetType: 1 })
      t.at(NOW)
      return { run, swim, planId, id }
    },
    facts: [
      ...[
        ['2026-03-03 07:00', '2026-03-03 07:30'],
        ['2026-03-12 23:40', '2026-03-13 00:20'],
        ['2026-03-14 07:00', '2026-03-14 07:45'],
      ].map(([startTime, endTime]): Story['facts'][number] => async (ask, { id, run }) => {
        const log = { planDetailId: id, sportId: run, startTime: `${startTime}:00`, endTime: `${endTime}:00`, heat: 200.1 }
        return remove(ask, 'deleteSportLog', await ask('updateSportLog', log))
      }),
      async (ask, { id, run, swim }) => {
        await ask('updateSportPlanDetail', { id, sportId: swim })
        return () => ask('updateSportPlanDetail', { id, sportId: run })
      },
      changed('updateSportPlanDetail', { targetValue: 8 }, { targetValue: 5 }),
      ...[
        [
          { repeatType: 1, repeatTime: '2,4' },
          { repeatType: 0, repeatTime: '' },
        ],
        [{ status: 2 }, { status: 0 }],
        [{ startDate: '2026-03-13' }, { startDate: '2026-03-02' }],
        [{ endDate: '2026-03-16' }, { endDate: '' }],
      ].map(([done, undone]): Story['facts'][number] => async (ask, { planId: id }) => {
        await ask('updateSportPlan', { id, ...done })
        return () => ask('updateSportPlan', { id, ...undone })
      }),
    ],
    async state(ask) {
      const plans = await ask('listSportPlanAll')
      const logs: ShownLog[] = await ask('listSportLog')
      const { hours, days, heats, nums } = await ask('countSportLog', { queryType: 2, queryTime: '2026-03-01' })
      const shown = daysFrom('2026-03-02', 16).map((day) =>
        plansOn(plans, day).flatMap(({ planDetailList }) =>
          planDetailList.map((item) => {
            const log = logOf(
              item,
              logs.filter(({ time }) => time === day),
            )
            return [itemDone(item, log).sportType.name, item.targetValue, !!log]
          }),
        ),
      )
      return [hours, days, heats, nums, shown]
    },
  },
  'a schedule that is different on one day, and from another day on': {
    begin: async (ask) => {
      const times = { startTime: '07:00:00', endTime: '07:30:00', duration: 30 }
      return { id: await ask('appAddSchedule', { name: '晨跑', ...times, repeatType: 1, startDate: '2026-03-02' }) }
    },
    facts: [
      ...['2026-03-03', '2026-03-12'].map((time): Story['facts'][number] => async (ask, { id }) => {
        const log = await ask('appChangeSchedule', { scheduleId: id, time, status: 1 })
        return () => ask('appChangeSchedule', { id: log, status: 0 })
      }),
      changed(
        'appUpdateOneSchedule',
        { time: '2026-03-12', startTime: '18:00:00', endTime: '18:30:00' },
        { time: '2026-03-12', startTime: '07:00:00', endTime: '07:30:00' },
      ),
      changed('appUpdateFutureSchedule', { time: '2026-03-10', color: '#E92228' }, { time: '2026-03-10', color: '#9BB59D' }),
      changed('updateSchedule', { time: '2026-03-12', name: '跑步' }, { time: '2026-03-05', name: '晨跑' }),
      changed('updateSchedule', { time: '2026-03-05', startDate: '2026-03-05' }, { time: '2026-03-05', startDate: '2026-03-02' }),
    ],
    async state(ask) {
      const days = ['2026-03-02', '2026-03-03', '2026-03-05', '2026-03-10', '2026-03-12', '2026-03-13']
      const lists = await Promise.all(days.map((time) => ask('listSchedule', { time })))
      const [{ countMap }] = await ask('appScheduleCount', { queryType: 2, queryTime: '2026-03' })
      return [
        countMap,
        ...lists.map(([row]) => row && [row.name, row.color, row.startTime, row.endTime, row.duration, row.scheduleLog?.status === 1]),
      ]
    },
  },
  'a memorial day that is ticked, now comes every month, and is archived': {
    async begin(ask) {
      t.at('2026-03-02 08:00:00')
      const id = await ask('updateEvent', { eventName: '相识', time: '2026-03-02', remark: 1 })
      t.at(NOW)
      return { id }
    },
    facts: [
      ...['2026-03-02', '2026-03-05', '2026-03-16'].map((time): Story['facts'][number] => async (ask, { id }) => {
        await ask('updateDayView', { type: 'event', viewItemId: id, time, status: 1 })
        return () => ask('updateDayView', { type: 'event', viewItemId: id, time, status: 0 })
      }),
      changed('updateEvent', { remark: 2 }, { remark: 1 }),
      changed('updateEvent', { time: '2026-02-27' }, { time: '2026-03-02' }),
      changed('updateEvent', { status: 1 }, { status: 0 }),
    ],
    async state(ask) {
      const days = (await ask('listUserView', { type: 3, time: '2026-03-01' })) as Record<string, { status: number }[]>
      return Object.values(days).map(([entry]) => entry?.status ?? '-')
    },
  },
  'ticks of a matter that moves to other weekdays, and of one that is postponed': {
    async begin(ask) {
      t.at('2026-03-02 08:00:00')
      const id = await ask('updateMatter', { title: '周会', startTime: '2026-03-02 ', matterRepeat: { type: 2, repeatWeeks: '2' } })
      const once = await ask('updateMatter', { title: '看牙', startTime: '2026-03-13 ', matterRepeat: { type: 0 } })
      t.at(NOW)
      return { id, once }
    },
    facts: [
      ...['2026-03-02', '2026-03-16'].map((time): Story['facts'][number] => async (ask, { id }) => {
        await ask('updateDayView', { type: 'matter', viewItemId: id, time, status: 1 })
        return () => ask('updateDayView', { type: 'matter', viewItemId: id, time, status: 0 })
      }),
      changed('updateMatter', { matterRepeat: { type: 2, repeatWeeks: '3' } }, { matterRepeat: { type: 2, repeatWeeks: '2' } }),
      async (ask, { once }) => {
        const dayOf = async () => (await ask('listMatter')).find(({ id }: { id: number }) => id === once).startTime.slice(0, 10)
        const mark = async (status: number) => ask('updateDayView', { type: 'matter', viewItemId: once, time: await dayOf(), status })
        await mark(1)
        return () => mark(0)
      },
      async (ask, { once }) => {
        await ask('updateMatter', { id: once, startTime: '2026-03-18 ' })
        return () => ask('updateMatter', { id: once, startTime: '2026-03-13 ' })
      },
    ],
    state: async (ask) => (await ask('listMatterList', { queryType: 2, reviewTime: '2026-03-14' })).map(({ log }: { log: object }) => log),
  },
  'a target that gets steps in its list and in the View tab, starts later, is extended, and is archived': {
    async begin(ask) {
      t.at('2026-03-02 08:00:00')
      const id = await ask('updateTarget', { name: '读书', num: 100, step: 1, startTime: '2026-03-01', endTime: '2026-03-10' })
      t.at(NOW)
      return { id }
    },
    facts: [
      ...[20, 5, 0.1].map((step, i): Story['facts'][number] => async (ask, { id }) => {
        const log = await ask('updateTargetLog', { viewItemId: id, time: `2026-03-0${2 * i + 2}`, step, status: i === 1 ? 0 : 1 })
        return remove(ask, 'deleteTargetLog', log)
      }),
      ...['2026-03-03', '2026-03-08'].map((time): Story['facts'][number] => async (ask, { id }) => {
        await ask('updateTargetLog', { viewItemId: id, time, status: 1 })
        return () => ask('updateTargetLog', { viewItemId: id, time, status: 0 })
      }),
      changed('updateTarget', { startTime: '2026-03-07' }, { startTime: '2026-03-01' }),
      changed('updateTarget', { endTime: '2026-03-31' }, { endTime: '2026-03-10' }),
      changed('updateTarget', { status: 1 }, { status: 0 }),
    ],
    async state(ask, { id }) {
      const days = (await ask('listUserView', { type: 3, time: '2026-03-01' })) as Record<string, { status: number }[]>
      const { progress } = await ask('detailTarget', {}, id)
      return [progress, Object.values(days).map(([entry]) => entry?.status ?? '-')]
    },
  },
  'renewals of a subscription whose start is corrected and whose price changes': {
    async begin(ask) {
      t.at('2026-01-05 08:00:00')
      const id = await ask('updateMemberAccount', { type: 1, amount: 25, startDate: '2026-01-05', endDate: '2026-02-04' })
      t.at(NOW)
      return { id }
    },
    facts: [
      ...[
        ['2026-02-05', '2026-03-06'],
        ['2026-03-07', '2026-04-05'],
        ['2026-01-05', '2026-02-04'],
      ].map(([startDate, endDate]): Story['facts'][number] => async (ask, { id }) => {
        const period = { startDate, endDate, time: `${startDate} 09:00:00` }
        return remove(ask, 'deleteMemberAccountLog', await ask('updateMemberAccountLog', { accountId: id, price: 20, ...period }))
      }),
      changed('updateMemberAccount', { startDate: '2026-01-06' }, { startDate: '2026-01-05' }),
      changed('updateMemberAccount', { amount: 198, paymentCycle: 2 }, { amount: 25, paymentCycle: 0 }),
    ],
    async state(ask, { id }) {
      const [{ endDate, totalAmount }] = await ask('listMemberAccount')
      return [endDate, totalAmount, (await ask('listMemberAccountLog', { accountId: id })).length]
    },
  },
  'renewals of a card whose start is corrected': {
    begin: async (ask) => ({
      id: await ask('updateMemberCard', { name: '健身', category: 2, amount: 1, startDate: '2026-01-01', endDate: '2026-12-31' }),
    }),
    facts: [
      ...['2027-12-31', '2028-12-31', ''].map((expireDate): Story['facts'][number] => async (ask, { id }) => {
        const log = await ask('appRechargeMemberCardLog', { cardId: id, time: NOW, price: 50, expireDate })
        return remove(ask, 'deleteMemberCardLog', log)
      }),
      changed('updateMemberCard', { startDate: '2026-01-02' }, { startDate: '2026-01-01' }),
    ],
    state: async (ask, { id }) => (await ask('detailsMemberCard', { id })).memberCard.endDate,
  },
  'deposits of a savings plan whose start is corrected, and whose amount and type change': {
    begin: async (ask) => ({
      id: await ask('updateSavePlan', { name: '旅行', planType: 2, dayAmount: 100, startDate: '2025-12-31', endDate: '2026-12-30' }),
    }),
    facts: [
      ...[0, 1, 2, 5].map((period): Story['facts'][number] => async (ask, { id }) => {
        const put = async (amount: number) =>
          ask('updateSaveMoney', { planId: id, time: (await ask('detailSavePlan', { id }))[period].date, amount })
        await put(100)
        return () => put(0)
      }),
      changed('updateSavePlan', { startDate: '2026-01-02', endDate: '2027-01-01' }, { startDate: '2025-12-31', endDate: '2026-12-30' }),
      changed('updateSavePlan', { dayAmount: 150 }, { dayAmount: 100 }),
      changed('updateSavePlan', { planWay: 1, stepAmount: 5 }, { planWay: 0, stepAmount: null }),
    ],
    state: (ask, { id }) => ask('detailSavePlan', { id }).then((rows) => rows.map(({ data: _, ...row }: { data: unknown }) => row)),
  },
  'time spent on an activity that is renamed': {
    begin: async (ask) => ({ id: await ask('updateTypeTime', { name: '看书', category: 'time' }) }),
    facts: [
      ...[
        ['2026-03-08 22:00:00', '2026-03-09 01:30:10'],
        ['2026-03-09 00:30:00', '2026-03-09 01:00:00'],
        ['2026-03-12 08:00:00', '2026-03-12 09:00:00'],
      ].map(([startTime, endTime]): Story['facts'][number] => async (ask, { id }) => {
        const record = await ask('updateTime', { name: '看书', itemId: id, itemType: 'time', startTime, endTime })
        return remove(ask, 'deleteTime', record)
      }),
      changed('updateTypeTime', { name: '阅读' }, { name: '看书' }),
    ],
    async state(ask) {
      const days = await ask('listTimeList', { queryDay: '2026-03-08', untilDay: '2026-03-14' })
      const { detail } = await ask('listTimeAppCount', { queryDay: '2026-03-12', queryType: 1 })
      return [detail, days.map(({ name, startTime }: { name: string; startTime: string }) => [name, startTime])]
    },
  },
  'shifts and worked hours, some of them for a shift that is renamed': {
    async begin(ask) {
      for (const day of ['2026-03-09', '2026-03-12']) await ask('updateWorkDay', { day, shiftId: 1 })
      return { id: await ask('updateWorkShift', { name: '夜班', color: '#6B7ED4' }) }
    },
    facts: [
      ...['2026-03-09', '2026-03-12'].flatMap((day): Story['facts'] => [
        async (ask, { id }) => {
          await ask('updateWorkDay', { day, shiftId: id })
          return () => ask('updateWorkDay', { day, shiftId: 1 })
        },
        async (ask, { id }) => {
          const hours = { day, shiftId: id, hours: 8.5, totalPrice: 300.1 }
          return remove(ask, 'deleteWorkHours', await ask('updateWorkHours', hours))
        },
      ]),
      changed('updateWorkShift', { name: '大夜' }, { name: '夜班' }),
    ],
    async state(ask) {
      const rows: DayRow[] = await ask('listWorkDay', { queryMonth: '2026-03-01' })
      const { shiftGroups, hourGroups } = dayStatistics(await ask('listWorkDayCount', { queryType: 2, queryTime: '2026-03-01' }), [])
      return [
        monthTotals(rows),
        rows.map(calendarTag),
        shiftGroups.map(({ name, colour, days }) => [name, colour, days.length]).sort(),
        hourGroups.map(({ name, colour, payText }) => [name, colour, payText]),
      ]
    },
  },
  'points of a child': {
    begin: async (ask) => {
      const id = await ask('updateLeftScore', { name: '整理书桌', score: 2 })
      const eventsId = await ask('updateEvents', { name: '好习惯', pointsId: String(id) })
      return { id, eventsId, personId: await ask('updateLeftPerson', { name: '朵朵', eventsId }) }
    },
    facts: ['2026-03-09', '2026-03-11', '2026-03-12'].map((time, i) => async (ask, { id: pointsId, eventsId, personId }) => {
      const id = await ask('updateRecords', { eventsId, personId, pointsId, time, score: i === 1 ? -1 : 1 })
      return remove(ask, 'deleteRecords', id)
    }),
    state: (ask, { eventsId, personId }) => ask('eventsAppPointsCount', { eventsId, personId }),
  },
}

let t: TestHouse
beforeAll(async () => {
  t = await openTestHouse()
  t.at(NOW)
})
afterAll(() => t.close())

/** Returns the same random numbers each time, so that a failure can be repeated. */
function dice(seed: number) {
  let state = seed
  return (sides: number) => (state = (state * 48_271) % 2_147_483_647) % sides
}
function shuffled<T>(list: readonly T[], draw: (sides: number) => number): T[] {
  const left = [...list]
  return list.map(() => left.splice(draw(left.length), 1)[0]!)
}

async function tell({ begin, facts, state }: Story, draw: (sides: number) => number) {
  const { token } = t.account()
  const ask: Ask = async (name, data, id) => {
    const reply = await t.call(name, data, { token, ...(id && { id }) })
    if (reply.code !== 200) throw new Error(`${name} ${JSON.stringify(data)}: ${reply.msg}`)
    return reply.data
  }
  const ground = await begin?.(ask)
  const empty = await state(ask, ground)
  const undo: (() => Promise<unknown>)[] = []
  for (const fact of shuffled(facts, draw)) {
    // Sometimes a fact is first entered by mistake and undone.
    if (!draw(3)) await (await fact(ask, ground))()
    undo.push(await fact(ask, ground))
  }
  const full = await state(ask, ground)
  for (const step of shuffled(undo, draw)) await step()
  return { empty, full, emptied: await state(ask, ground) }
}

test.each(Object.keys(stories))('%s: the result is the same in any order, and undone facts leave no trace', async (name) => {
  const story = stories[name]!
  const first = await tell(story, (sides) => sides - 1)
  for (let seed = 1; seed <= 12; seed++) {
    const { empty, full, emptied } = await tell(story, dice(seed))
    expect(full, `facts in the order of seed ${seed}`).toEqual(first.full)
    expect(emptied, `facts taken back in the order of seed ${seed}`).toEqual(empty)
  }
})
