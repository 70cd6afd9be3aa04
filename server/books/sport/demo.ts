import { checkinBody, newCheckin, timesOf } from '../../../model/books/sport/checkin'
import { ENDED, PAUSED, WEEKLY } from '../../../model/books/sport/plans'
import { weekday } from '../../../model/day'
import type { Demo } from '../../demo'

/** Name, weekdays, and the items: sport, start, end, target type and value, kcal, and what is recorded. */
const PLANS = [
  ['晨跑五公里', '0,1,3,5', [['跑步', '07:00', '07:35', 1, 5, 320, { distance: '5.2', pace: '6.7', heartRate: '148' }]]],
  [
    '力量与拉伸',
    '0,2,4,6',
    [
      ['俯卧撑', '19:30', '19:45', 2, 60, 90, { count: '60', sets: '4' }],
      ['瑜伽', '19:50', '20:20', 0, 30, 110, {}],
    ],
  ],
] as const

export async function demo({ call, day, days }: Demo) {
  const templates = await call('listSportTypeTemplate', {})
  const chosen = templates.filter(({ name }) => ['跑步', '游泳', '俯卧撑', '羽毛球', '八段锦', '瑜伽'].includes(name))
  await call(
    'importSportTypeTemplate',
    chosen.map(({ id }) => ({ id })),
  )
  const sports = Object.fromEntries((await call('listSportType', {})).map(({ name, id }) => [name, id]))

  for (const [name, sport, status] of [
    ['夏天学游泳', '游泳', ENDED],
    ['每天一遍八段锦', '八段锦', PAUSED],
  ] as const) {
    const planId = await call('updateSportPlan', { name, startDate: day(days + 60), endDate: day(status === ENDED ? days : -60), status })
    await call('updateSportPlanDetail', { planId, sportId: sports[sport], targetValue: 30, startTime: '18:00', endTime: '18:30' })
  }

  let planId = 0
  for (const [name, repeatTime, items] of PLANS) {
    planId = await call('updateSportPlan', { name, startDate: day(days), endDate: day(-60), repeatType: WEEKLY, repeatTime }, days)
    for (const [sport, startTime, endTime, targetType, targetValue, heat, amounts] of items) {
      const item = { planId, sportId: sports[sport]!, startTime, endTime, targetType, targetValue }
      const id = await call('updateSportPlanDetail', item, days)
      for (let ago = days; ago > 0; ago--) {
        if (!repeatTime.includes(String(weekday(day(ago)))) || ago % 11 === 0) continue
        const form = newCheckin(day(ago), startTime)
        const done = { itemId: id, sportId: item.sportId, ...amounts, heat: String(heat + (ago % 5) * 6) }
        await call('updateSportLog', checkinBody({ ...form, ...timesOf(form, item), ...done }), ago)
      }
    }
  }
  let id = 0
  for (let ago = 0; ago <= days; ago += 9) {
    const form = { ...newCheckin(day(ago), '06:30'), sportId: sports['羽毛球']!, heat: '210', remark: '和同事打了两局' }
    id = await call('updateSportLog', checkinBody(form), ago)
  }

  await call('listSportPlanAll', {})
  await call('detailsSportPlan', { id: planId })
  await call('listSportPlanDetail', { planId })
  await call('listSportLog', { from: day(6), to: day(0) })
  await call('detailsSportLog', { id })
  await call('countSportLog', { queryTime: day(0), queryType: 2 })
}
