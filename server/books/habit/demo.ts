import { isHabitDue } from '../../../model/books/habit'
import type { Save } from '../../../model/kinds'
import type { Demo } from '../../demo'

/** Each has the number of days out of ten on which it is missed, and the notes for its check-ins. */
const habits: [habit: Save<'habit'>, missed: number, notes?: string[]][] = [
  [{ name: '喝水', checkedIcon: 279, background: '#8EC5E8', repeatNum: 3, remark: '小口慢喝' }, 2],
  [{ name: '吃水果', checkedIcon: 131, background: '#F8BCB1' }, 3],
  [{ name: '浇花', checkedIcon: 17, background: '#9FC59F', repeatType: 1, repeatTime: '3' }, 0],
  [{ name: '早起', checkedIcon: 4, background: '#F5CF87', type: 1, remark: '一日之计' }, 1],
  [{ name: '背单词', checkedIcon: 34, background: '#B8A9D9', type: 1, repeatTime: '1,2,3,4,5' }, 2],
  [
    { name: '跑步', checkedIcon: 51, background: '#F2A98A', type: 2, repeatTime: '2,4,6', isLog: 1 },
    2,
    ['五公里', '', '沿河慢跑，风很舒服'],
  ],
  [{ name: '阅读', checkedIcon: 26, background: '#8FCFC3', type: 3, isLog: 1, remark: '每天十页' }, 1, ['读完一章', '', '', '做了摘抄']],
  [{ name: '整理账单', checkedIcon: 123, background: '#E6B8CF', type: 3, repeatType: 3, repeatTime: '1,15' }, 0],
]

export async function demo({ call, day, days }: Demo) {
  const ids: number[] = []
  for (const [i, [fields, missed, notes = ['']]] of habits.entries()) {
    const id = await call('updateHabit', fields, days)
    const habit = await call('detailHabit', { id })
    ids.push(id)
    for (let ago = days; ago >= 0; ago--) {
      if (!isHabitDue(habit, day(ago))) continue
      // Today isn't over yet.
      const fallsShort = ago ? (ago * 7 + i * 3) % 10 < missed : i % 2 === 0
      for (let n = Number(fallsShort); n < habit.repeatNum; n++)
        await call(
          'updateHabitLog',
          { viewItemId: id, time: day(ago), remark: notes[ago % notes.length] },
          ago + (habit.repeatNum - n) / (13 + i),
        )
    }
  }
  await call(
    'sortHabit',
    ids.slice(0, 3).map((id) => ({ id })),
  )

  const id = await call('updateHabit', { name: '练字', checkedIcon: 27, background: '#D9C2A3', remark: '一笔一画' }, days)
  for (let ago = days; ago > days - 12; ago--) await call('updateHabitLog', { viewItemId: id, time: day(ago) }, ago)
  await call('deleteHabitLog', { id: await call('updateHabitLog', { viewItemId: id, time: day(0) }) })
  await call('updateHabitStatus', { id, status: 1 })
  await call('deleteHabit', { id: await call('updateHabit', { name: '冷水澡' }) })

  await call('listHabit', { searchValue: day(0) })
  await call('countByTypeHabit', { status: 0 })
  await call('listHabitCountByTime', { id: ids[0]!, queryTime: day(1).slice(0, 7) })
  await call('countByYearHabit', { id: ids[0]!, queryTime: +day(1).slice(0, 4) })
  await call('listHabitWeekAndMonthList', { queryType: 1, reviewTime: day(1) })
}
