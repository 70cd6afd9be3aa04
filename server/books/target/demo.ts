import type { Demo } from '../../demo'

const NOTES = ['状态不错，比计划多做了一点', '', '', '有点累，还是坚持下来了', '']

export async function demo({ call, day, days }: Demo) {
  const targets = [
    { name: '学会 10 道家常菜', num: 10, step: 1, from: 28, to: 3, every: 2, checkedIcon: 8, remark: '#F39E43', status: 1 as const },
    { name: '整理 20 本相册', num: 20, step: 1, from: 29, to: 4, every: 3, checkedIcon: 199, remark: '#AA9ACF' },
    { name: '背 500 个单词', num: 500, step: 50, from: 20, to: 2, every: 2, checkedIcon: 34, remark: '#EFD49F' },
    { name: '读完 12 本书', num: 12, step: 1, from: 30, to: -150, every: 9, checkedIcon: 26, remark: '#7AB7EE' },
    { name: '跑步攒里程', num: days * 4, step: 2.5, from: days, to: -30, every: 1, checkedIcon: 51, remark: '#91B496' },
  ]
  let [viewItemId, id] = [0, 0]
  for (const { from, to, every, ...target } of targets) {
    viewItemId = await call('updateTarget', { ...target, startTime: day(from), endTime: day(to) }, from)
    for (let ago = from; ago >= Math.max(to, 1); ago -= every)
      id = await call('updateTargetLog', { viewItemId, status: 1, remark: NOTES[ago % 5], createTime: `${day(ago)} 20:15:00` }, ago)
  }
  await call('updateTargetLogRemark', { id, remark: '沿着河边跑，风很舒服', createTime: `${day(1)} 07:10:00` })
  await call('listTargetLog', { viewItemId })
  await call('listTargetMonthList', { queryMonth: 2, reviewTime: day(0) })
}
