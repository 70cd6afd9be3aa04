import type { Demo } from '../../demo'

/** Name, picture, colour, and the usual hours. */
const CLASSES = [
  ['工作', 102, '#7AB7EE', ['09:00-12:00', '13:30-17:30']],
  ['通勤', 292, '#FBD37B', ['08:10-08:50']],
  ['做饭', 8, '#F19280', ['18:30-19:20']],
  ['阅读', 26, '#8ACE93', ['20:30-21:40']],
  ['睡觉', 3, '#AA9ACF', ['23:10-07:00']],
] as const

export async function demo({ call, day, days }: Demo) {
  for (const [place, [name, icon, background, hours]] of CLASSES.entries()) {
    const itemId = await call('updateTypeTime', { name, icon: String(icon), background, category: 'time' })
    // For today, only the night is recorded, since the rest may still be in the future.
    for (let ago = days; ago > 0; ago--)
      for (const [start, end] of hours.map((text) => text.split('-') as [string, string])) {
        if (name !== '睡觉' && (ago + place) % 7 > 4) continue
        const [startTime, endTime] = [`${day(ago)} ${start}:00`, `${day(end < start ? ago - 1 : ago)} ${end}:00`]
        const remark = name === '阅读' && ago % 3 === 1 ? '读完了一章' : ''
        await call('updateTime', { name, itemId, itemType: 'time', startTime, endTime, remark }, ago)
      }
  }
  await call('listTypeTimeList', { category: 'time' })
  await call('listTimeList', { queryDay: day(1) })
  await call('listTimeAppCount', { queryDay: day(1), queryType: 1 })
}
