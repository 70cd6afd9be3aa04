import { SUBJECTS, dueRule } from '../../../model/books/studyPlan'
import { addMinutes } from '../../../model/day'
import type { Demo } from '../../demo'

const COLOURS = { 英语: '#7AB7EE', 数学: '#F19280', 专业课: '#8ACE93' }

/** Subject, text, start, minutes, and the rule. */
const TASKS = [
  ['英语', '背 50 个单词', '07:15', 25, 1, ''],
  ['数学', '高数习题一组', '19:25', 60, 2, '2,4,6,7'],
  ['专业课', '精读教材一节', '21:45', 45, 4, '2'],
  ['英语', '复习作文模板', '12:30', 15, 5, ''],
  ['数学', '整套真题模考', '17:35', 45, 3, '1,15'],
] as const

export async function demo({ call, day, days }: Demo) {
  const subjects: Record<string, number> = {}
  // The book of grades uses the same subjects.
  const known = await call('listTypeCommonList', { category: SUBJECTS })
  for (const [name, remark] of Object.entries(COLOURS))
    subjects[name] = await call('updateTypeCommon', { id: known.find((row) => row.name === name)?.id, name, remark, category: SUBJECTS })

  const finished = await call('updatePlan', { name: '英语六级', startTime: day(days + 90), endTime: day(days + 1) }, days)
  await call('updatePlan', { id: finished, status: 1 })

  const dates = { startTime: day(days), endTime: day(-30) }
  const planId = await call('updatePlan', { name: '考研复习', remark: '每天进步一点点', ...dates }, days)
  let planDetailId = 0
  for (const [subject, name, startTime, minutes, repeatType, repeatTime] of TASKS) {
    const task = {
      planId,
      name,
      type: subjects[subject],
      startTime: `${startTime}:00`,
      endTime: `${addMinutes(startTime, minutes)}:00`,
      repeatType,
      repeatTime,
    }
    planDetailId = await call('updatePlanDetail', task, days)
    const isDue = dueRule({ versions: [{ ...task, from: day(days) }] }, dates)
    for (let ago = days; ago > 0; ago--) {
      if (!isDue(day(ago)) || ago % 9 === 0) continue
      const duration = ago % 4 ? minutes : minutes - 10
      const times = { startTime: `${day(ago)} ${startTime}:00`, endTime: `${day(ago)} ${addMinutes(startTime, duration)}:00` }
      await call('updatePlanDetailLog', { planDetailId, duration, ...times }, ago)
    }
  }
  for (let ago = 1; ago <= days; ago += 3)
    await call('updatePlanLog', { planId, time: day(ago), achieve: '单词全部过了一遍', reflect: '错题还要再看一次' }, ago)

  await call('listPlan', { status: 0 })
  await call('listPlanDetail', { planId })
  await call('listPlanLogDetail', { planId, queryTime: day(1) })
  await call('listPlanDetailLog', { planDetailId, queryTime: day(1) })
  await call('appCountPlan', { id: planId, queryDay: day(1), queryType: 1 })
}
