import type { Demo } from '../../demo'

const moods = [
  [401, '和家人去公园放风筝'],
  [402, '泡了一壶茶，看完半本书'],
  [404, '周末的车票买好了'],
  [407, ''],
  [403, '楼下的橘猫今天让我摸了'],
  [409, '方案明天就要交'],
  [405, '收到老朋友寄来的明信片'],
] as const

export async function demo({ call, day, days }: Demo) {
  for (let ago = days; ago >= 0; ago--) {
    const count = [2, 1, 1, 1, 0, 1, 3, 1, 1, 0, 1][ago % 11]!
    for (let i = 0; i < count; i++) {
      const [selectedEmoji, info] = moods[(ago + 2 * i) % moods.length]!
      await call('updateMood', { selectedEmoji, info, remark: day(ago) }, ago)
    }
  }
  await call('listMood', { params: { time: day(0).slice(0, 7) } })
  await call('listMoodWeekList', { reviewTime: day(0) })
}
