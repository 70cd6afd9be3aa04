import { round } from '../../../model/decimal'
import type { Demo } from '../../demo'

export async function demo({ call, day, days }: Demo) {
  const me = await call('updateHeight', { name: '小明', height: 175, targetWeight: 68, remark: 0 })
  const mother = await call('updateHeight', { name: '妈妈', height: 160, targetWeight: 112, remark: 1 })
  await call('setHeightDefault', { id: me })
  for (let ago = days; ago >= 0; ago--) {
    const time = day(ago)
    const kg = 70.4 + 2.4 * Math.sin(ago / 45) + 0.25 * Math.sin(ago * 1.3)
    if (ago % 9 !== 5) await call('updateWeight', { personId: me, time, weight: round(kg, 1), unit: 'kg' }, ago)
    if (ago % 3) await call('updateWeight', { personId: me, time, weight1: round(kg + 0.5 + 0.2 * Math.cos(ago), 1), unit1: 'kg' }, ago)
    if (ago % 7 === 1)
      await call('updateWeight', { personId: mother, time, weight: round(117 + 2 * Math.sin(ago / 20), 1), unit: 'jin' }, ago)
  }
  await call('listHeight', {})
  await call('listWeight', { personId: me, unit: 'kg', unit1: 'kg', queryType: 1030 })
  await call('listWeightList', { personId: me, unit: 'kg', queryType: 1, reviewTime: day(0) })
}
