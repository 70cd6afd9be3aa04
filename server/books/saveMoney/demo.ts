import { iconUrl } from '../../common/iconCatalogue'
import type { Demo } from '../../demo'

export async function demo({ call, day, days }: Demo) {
  const plans = [
    { name: '新耳机', drawing: 'headphone', color: '#AA9ACF', planType: 1, planWay: 0, dayAmount: 200, from: 28, to: 1 },
    { name: '房子首付', drawing: 'house', color: '#F39E43', planType: 2, planWay: 2, targetAmount: days * 3000, from: days, to: -700 },
    {
      name: '52周旅行基金',
      drawing: 'airplane',
      color: '#7AB7EE',
      planType: 1,
      planWay: 1,
      dayAmount: 10,
      stepAmount: 10,
      from: 28,
      to: -335,
    },
    { name: '每天一杯咖啡钱', drawing: 'hot-beverage', color: '#7BAF7B', planType: 0, planWay: 0, dayAmount: 15, from: days, to: -70 },
  ] as const
  for (const { drawing, from, to, ...plan } of plans) {
    const id = await call('updateSavePlan', { ...plan, icon: iconUrl(drawing), startDate: day(from), endDate: day(to) }, from)
    for (const [i, { date, amount = 6000 }] of (await call('detailSavePlan', { id })).entries())
      if (date < day(0) && i % 9 !== 8) await call('updateSaveMoney', { planId: id, time: date, amount })
    if (to > 0) await call('updateSavePlanStatus', { id, status: 1 })
  }
  const fund = { name: '应急备用金', icon: iconUrl('money-bag'), color: '#F19280', planType: 3, targetAmount: days * 500 } as const
  const planId = await call('updateSavePlan', fund, days)
  for (let ago = days; ago > 0; ago -= 12)
    await call('updateSaveMoney', { planId, time: day(ago), amount: 1000 + (ago % 5) * 500, remark: ago % 4 ? '1.85' : '' }, ago)
  await call('appPlanDetail', { id: planId })
  await call('listSavePlan', { status: 0 })
}
