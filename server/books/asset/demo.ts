import { iconUrl } from '../../common/iconCatalogue'
import type { Demo } from '../../demo'

export async function demo({ call, day, days }: Demo) {
  const electronics = await call('updateTypeTime', { name: '电子产品', category: 'goodsType' })
  const home = await call('updateTypeTime', { name: '家居', category: 'goodsType' })
  const cash = await call('updateTypeTime', { name: '储蓄', category: 'goodsTypeXn' })
  const goods = [
    { name: '笔记本电脑', category: electronics, price: 7999, ago: 420, icon: 'laptop', colour: '#7AB7EE', expireTime: day(-310) },
    { name: '降噪耳机', category: electronics, price: 1299, ago: 200, icon: 'headphone', colour: '#AA9ACF', expireTime: day(-165) },
    { name: '咖啡机', category: home, price: 899, ago: 90, icon: 'hot-beverage', colour: '#EFD49F', chargeMode: 1, useNum: 64 },
    { name: '旧自行车', category: home, price: 650, ago: 900, icon: 'bicycle', colour: '#91B496', status: 2, endTime: day(60) },
  ]
  for (let ago = days; ago > 30; ago -= 14) goods.push({ ...goods[2]!, name: '厨房小物', price: 59, ago })
  for (const { ago, icon, ...thing } of goods)
    await call('updateAssets', { ...thing, type: 0, produceTime: day(ago), icon: iconUrl(icon), otherItem: '[]' })
  const bank = await call('updateBankAssets', {
    name: '工资卡',
    type: 1,
    category: cash,
    price: 12680.5,
    icon: '/profile/icon/credit-card.svg',
    colour: '#7AB7EE',
  })
  await call('updateBankAssets', { name: '零钱', type: 1, price: 356.2, icon: '/profile/icon/money-bag.svg', colour: '#F39E43' })
  await call('updateBankAssetsDetail', {
    bankAssetsId: bank,
    name: '半年定期',
    amount: 20000,
    rate: 2.1,
    expectAmount: 210,
    startTime: day(190),
    endTime: day(7),
  })
  await call('updateBankAssetsDetail', {
    bankAssetsId: bank,
    name: '货币基金',
    amount: 5000,
    rate: 1.6,
    expectAmount: 80,
    startTime: day(40),
    endTime: day(-325),
  })
}
