import { REST, momentsOf } from '../../../model/books/classManager'
import type { Demo } from '../../demo'

const SHIFTS = [
  { name: '白班', color: '#4A90E2', start: '08:00', end: '16:00', price: 30 },
  { name: '中班', color: '#E2A35A', start: '16:00', end: '00:00', price: 32.5 },
  { name: '夜班', color: '#8B6ED4', start: '22:00', end: '06:00', price: 40 },
]

export async function demo({ call, day, days }: Demo) {
  const cycle: number[] = []
  for (const { start, end, ...shift } of SHIFTS)
    cycle.push(
      await call('updateWorkShift', { ...shift, startTime: `${start}:00`, endTime: `${end}:00`, hours: 8, totalPrice: 8 * shift.price }),
    )
  const ruleId = await call('updateWorkRule', { name: '四班三运转', remark: '上三天，休一天', content: [...cycle, REST.id].join(',') })
  // After 360 days, the cycle starts again.
  for (let ago = days; ago >= 0; ago -= 360) await call('listWorkDayCalculate', { day: day(ago), ruleId, duration: ago > 30 ? 12 : 3 })
  await call('updateWorkDay', { day: day(-3), type: 1, shiftId: REST.id })

  let id = 0
  for (let ago = days; ago > 0; ago--) {
    const place = (days - ago) % 4
    if (!SHIFTS[place]) continue
    const { start, end, price } = SHIFTS[place]
    const worked = { day: day(ago), shiftId: cycle[place], ...momentsOf(day(ago), start, end), hours: 8, price, totalPrice: 8 * price }
    id = await call('updateWorkHours', { ...worked, remark: ago % 9 ? '' : '带新同事熟悉设备' }, ago)
  }
  await call('detailsWorkHours', { id })
  await call('detailsWorkRule', { id: ruleId })
  await call('listWorkDay', { queryMonth: day(0) })
  await call('listWorkHours', { queryMonth: day(0) })
  await call('listWorkDayCount', { queryType: 3, queryTime: day(0) })
}
