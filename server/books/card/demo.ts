import { CARD_CLASSES, TYPE_CLASSES, endOfMonths, subscriptionEnd } from '../../../model/books/card'
import type { Demo } from '../../demo'

export async function demo({ call, day, days }: Demo) {
  const food = await call('updateTypeCommon', { name: '餐饮', category: CARD_CLASSES })
  const sport = await call('updateTypeCommon', { name: '运动', category: CARD_CLASSES })
  const pool = await call('updateMemberCard', { name: '城南游泳馆', type: sport, amount: 900, totalTimes: 30, residueTimes: 30 })
  const bakery = await call('updateMemberCard', { name: '街角面包房', cardNum: '8800 2316', type: food, category: 1, amount: 300 })
  const term = { startDate: day(days), endDate: endOfMonths(day(days), 12) }
  const gym = await call('updateMemberCard', { name: '健身房年卡', type: sport, category: 2, amount: 2399, ...term })
  for (let ago = days, visit = 1; ago >= 0; ago -= 3, visit++) {
    const time = `${day(ago)} 08:20:00`
    if (visit % 8 === 0) await call('appRechargeMemberCardLog', { cardId: bakery, time, price: 200 }, ago)
    if (visit % 30 === 0) await call('appRechargeMemberCardLog', { cardId: pool, time, num: 30, price: 900 }, ago)
    await call('updateMemberCardLog', { cardId: bakery, time, price: 16.5 + (visit % 4) * 4, remark: visit % 3 ? '' : '吐司和牛奶' }, ago)
    await call('updateMemberCardLog', { cardId: pool, time: `${day(ago)} 07:00:00`, num: 1 }, ago)
  }
  await call(
    'appRechargeMemberCardLog',
    { cardId: gym, time: `${day(2)} 19:00:00`, price: 299, expireDate: day(-400), remark: '店庆续卡' },
    2,
  )

  const classify = await call('updateTypeCommon', { name: '兴趣', category: TYPE_CLASSES })
  const own = await call('updateMemberType', { name: '修图软件', classify })
  const subscribe = (type: number, paymentCycle: 2 | 3, amount: number, startDate: string) =>
    call('updateMemberAccount', { type, paymentCycle, amount, startDate, endDate: subscriptionEnd(startDate, paymentCycle) })
  await subscribe(own, 3, 68, day(20))
  await subscribe(6, 2, 198, day(9))
  const first = { startDate: day(days + 10), endDate: day(days - 19) }
  const accountId = await call('updateMemberAccount', { type: 1, amount: 25, autoRenew: 1, accountName: 'ming@example.cn', ...first })
  for (let ago = days - 20; ago >= 0; ago -= 30)
    await call(
      'updateMemberAccountLog',
      { accountId, time: `${day(ago)} 09:00:00`, startDate: day(ago), endDate: day(ago - 29), price: 25 },
      ago,
    )

  await call('appShowCountMemberCard', { type: food })
  await call('appShowCountMemberAccount', { classify })
  await call('listMemberAccount', { classify, typeName: '修图' })
}
