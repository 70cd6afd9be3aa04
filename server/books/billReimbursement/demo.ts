import type { Demo } from '../../demo'

const ITEMS = [
  ['交通', 46.5, '拜访客户打车'],
  ['餐饮', 268, '项目组加班晚餐'],
  ['差旅', 553, '去上海的高铁票'],
  ['住宿', 428, '出差酒店一晚'],
  ['办公', 89.9, ''],
  ['快递', 23, '寄合同'],
  ['培训', 199, '线上课程'],
] as const

export async function demo({ call, day, days }: Demo) {
  await call('listExpenseType', {})
  await call('updateExpenseType', { name: '培训', remark: 49 })
  const classes = await call('listExpenseType', {})
  let count = 0
  for (let ago = days; ago >= 0; ago -= 3)
    for (let left = ago % 2 ? 1 : 2; left; left--) {
      const [name, amount, remark] = ITEMS[count++ % ITEMS.length]!
      const typeId = classes.find((one) => one.name === name)!.id
      await call('updateExpense', { typeId, amount, remark, time: day(ago), isApply: ago > 12 ? 1 : 0 }, ago)
    }
  await call('listExpense', { queryYear: day(0).slice(0, 4), isApply: 0 })
}
