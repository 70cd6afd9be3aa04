import { PRIZE_CATEGORIES, TASK_CATEGORIES } from '../../../model/books/score'
import { iconUrl } from '../../common/iconCatalogue'
import type { Demo } from '../../demo'

const TASKS: [name: string, score: number, icon: number, category: string][] = [
  ['按时起床', 2, 4, '生活'],
  ['认真完成作业', 5, 27, '学习'],
  ['阅读半小时', 3, 26, '学习'],
  ['整理房间', 3, 9, '生活'],
]
const PRIZES: [name: string, score: number, num: number, drawing: string][] = [
  ['去一次游乐园', 300, 1, 'ferris-wheel'],
  ['一盒新拼图', 120, 2, 'puzzle-piece'],
  ['周末看电影', 60, 4, 'popcorn'],
]

export async function demo({ call, day, days }: Demo) {
  const types = new Map<string, number>()
  for (const name of ['生活', '学习']) types.set(name, await call('updateTypeCommon', { name, category: TASK_CATEGORIES }))
  const tasks: number[] = []
  for (const [name, score, remark, type] of TASKS)
    tasks.push(await call('updateLeftScore', { name, score, remark, typeId: types.get(type) }))
  const typeId = await call('updateTypeCommon', { name: '玩乐', category: PRIZE_CATEGORIES })
  const prizes: number[] = []
  for (const [name, score, num, drawing] of PRIZES)
    prizes.push(await call('updatePointsGoods', { name, score, num, typeId, icon: iconUrl(drawing) }))
  const goodsId = await call('updatePointsGoods', { name: '一块小蛋糕', score: 20, num: 400, icon: iconUrl('shortcake') })

  const eventsId = await call('updateEvents', { name: '好习惯养成计划' }, days)
  await call('updateEvents', { id: eventsId, pointsId: tasks.join(), goodsId: [...prizes, goodsId].join() })
  const personId = await call('updateLeftPerson', { eventsId, name: '朵朵' }, days)
  const younger = await call('updateLeftPerson', { eventsId, name: '乐乐' }, days)
  const mark = (personId: number, task: number, ago: number, score: number) =>
    call('updateRecords', { eventsId, personId, pointsId: tasks[task], time: day(ago), score }, ago)
  for (let ago = days; ago >= 0; ago--) {
    for (const [i, [, score]] of TASKS.entries()) {
      const luck = (ago * 5 + i * 3) % 11
      if (luck > 1) await mark(personId, i, ago, luck === 2 ? -score : score)
    }
    if (ago < 20 && ago % 3) await mark(younger, 0, ago, 2)
    if (ago % 10 === 2 && ago < days - 7) await call('appExchange', { eventsId, personId, goodsId, score: -20 }, ago)
  }
  await call('deleteRecords', { id: await mark(younger, 1, 0, 5) })

  await call(
    'sortPoints',
    tasks.map((id) => ({ id })),
  )
  await call('eventsAppChecked', { eventsId })
  await call('appCheckedLeftPerson', { pointsPersonId: personId })
  await call('listEventsAppById', { id: eventsId })
  for (const list of ['listLeftPersonList', 'listLeftScoreAppByEvents', 'listPointsGoodsAppByEvents'] as const)
    await call(list, { eventsId })
  for (const week of ['listEventsAppPointsList', 'eventsAppPointsCount'] as const)
    await call(week, { eventsId, personId, queryDay: day(0) })
  await call('appExchangeList', { eventsId, personId, type: 1 })
}
