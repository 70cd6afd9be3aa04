import { BACKGROUNDS } from '../../../model/books/countdownDay/event'
import type { Demo } from '../../demo'

export async function demo({ call, day, days }: Demo) {
  const eventId = await call('updateEvent', { eventName: '恋爱纪念日', time: day(3 * 365 - 11), remark: 3, background: BACKGROUNDS[0] })
  const others = [
    { eventName: '妈妈的生日', time: '1963-08-16', type: 1, remark: 3 },
    { eventName: '去看海', time: day(-26) },
    { eventName: '搬进新家', time: day(428) },
    { eventName: '小满的生日', time: '2021-05-21', remark: 3 },
    { eventName: '驾照考试', time: day(200), status: 1 },
  ] as const
  for (const [i, other] of others.entries()) await call('updateEvent', { ...other, background: BACKGROUNDS[i + 1] })

  const write = (ago: number, text: string) => call('updateEventRecord', { eventId, time: day(ago), content: `<p>${text}</p>` })
  for (let ago = days; ago > 30; ago -= 30) await write(ago, '一起做了顿晚饭，饭后沿着河边散步。')
  await write(719, '一周年，回到第一次见面的那家小店。')
  await write(354, '两周年，坐夜车去山顶等日出，冷得发抖也值得。')
  const id = await write(5, '悄悄订好了今年的餐厅。')
  await call('detailEventRecord', { id })
  await call('listEventRecord', { eventId })
  await call('listEvent', { status: 0 })
}
