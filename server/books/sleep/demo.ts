import { spanOf } from '../../../model/books/sleep/sleep'
import { readMoment } from '../../../model/day'
import type { Demo } from '../../demo'

/** Bedtime, minutes, rating and note. */
const NIGHTS = [
  ['23:10', 475, 5, '一觉到天亮'],
  ['23:25', 455, 4, ''],
  ['23:50', 415, 3, ''],
  ['22:55', 490, 5, '睡前泡了脚，很快就睡着了'],
  ['23:40', 440, 4, ''],
  ['23:15', 465, 4, ''],
  ['23:35', 425, 3, '半夜醒了一次'],
  ['01:10', 350, 2, '追剧到很晚'],
  ['00:20', 430, 3, ''],
] as const

export async function demo({ call, day, days }: Demo) {
  function add(ago: number, clock: string, minutes: number, score: number, remark = '') {
    const start = +readMoment(`${day(ago)} ${clock}`)
    return call('updateSleep', { time: day(ago), ...spanOf(start, start + minutes * 60_000), duration: minutes * 60, score, remark }, ago)
  }
  for (let ago = days; ago > 0; ago--) {
    const [clock, minutes, score, remark] = NIGHTS[(ago + 3) % NIGHTS.length]!
    // After midnight it is already the next day.
    await add(clock < '12' ? ago - 1 : ago, clock, minutes + ((ago * 7) % 15), score, remark)
    if (ago % 5 === 2) await add(ago, '13:10', 30 + (ago % 3) * 10, 4)
  }
  await call('deleteSleep', { id: await add(1, '16:00', 5, 3) })
  await call('listSleep', {})
}
