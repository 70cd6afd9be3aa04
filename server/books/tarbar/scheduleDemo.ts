import { minuteOf } from '../../../model/day'
import type { Demo } from '../../demo'

const parts = (...names: string[]) => JSON.stringify(names.map((name) => ({ name })))

export async function schedules({ call, day, days }: Demo) {
  const add = (name: string, startTime: string, endTime: string, values: object) => {
    const block = { name, startTime: `${startTime}:00`, endTime: `${endTime}:00`, duration: minuteOf(endTime) - minuteOf(startTime) }
    return call('appAddSchedule', { ...block, repeatType: 0, startDate: day(0), subInfo: '[]', ...values })
  }
  const started = { startDate: day(days + 10) }
  await add('晨跑 5 公里', '07:00', '07:30', { ...started, color: '#FBD37B', icon: 51, repeatType: 1 })
  await add('周会', '09:30', '10:30', { ...started, color: '#7AB7EE', icon: 103, repeatType: 2, repeatTime: '2,4,6' })
  await add('读书一小时', '19:00', '20:00', { ...started, color: '#E47176', icon: 26, repeatType: 1 })
  await add('交房租', '12:00', '12:15', { ...started, color: '#69B0AC', icon: 12, repeatType: 3, repeatTime: '1,15' })
  await add('浇花', '18:00', '18:15', { ...started, color: '#A0CD7A', icon: 17, repeatType: 4, repeatTime: '2' })
  await add('写季度总结', '14:00', '16:00', { color: '#AA9ACF', icon: 28, subInfo: parts('整理数据', '写初稿') })
  await add('看牙医', '15:00', '16:00', { startDate: day(-3), color: '#84CDE0', icon: 13 })

  for (let ago = days; ago >= 0; ago--) {
    const time = day(ago)
    const items = await call('listSchedule', { time })
    for (const [i, { id, name }] of items.entries())
      if (ago ? (ago * 7 + i * 5) % 4 : name === '晨跑 5 公里') await call('appChangeSchedule', { scheduleId: id, time, status: 1 })
    const report = items.find(({ name }) => name === '写季度总结')
    const subInfo = '[{"name":"整理数据","status":1},{"name":"写初稿"}]'
    if (report) await call('appChangeSchedule', { scheduleId: report.id, time, subInfo, status: 0 })
  }
}
