import { serializeWarnTime } from '../../../model/books/drink'
import { iconUrl } from '../../common/iconCatalogue'
import type { Demo } from '../../demo'

/** Name, picture, percentage of water, usual amount, and how many days apart they are. */
const drinks: [name: string, picture: string, water: number, capacity: number, every: number][] = [
  ['白开水', 'droplet', 100, 500, 1],
  ['茶', 'teacup-without-handle', 99, 300, 2],
  ['咖啡', 'hot-beverage', 98, 250, 3],
  ['牛奶', 'glass-of-milk', 87, 250, 4],
  ['果汁', 'beverage-box', 88, 200, 5],
  ['奶茶', 'bubble-tea', 80, 500, 7],
]

export async function demo({ call, day, days }: Demo) {
  await call('updateDrinkTarget', {
    capacity: 2000,
    warnTime: serializeWarnTime(['10:00', '15:00'].map((time) => ({ time, eventId: '' }))),
  })
  const ids: number[] = []
  for (const [name, picture, water] of drinks)
    ids.push(await call('updateTypeCommon', { name, category: 'drink', remark: String(water), icon: iconUrl(picture) }))

  for (let ago = days; ago >= 0; ago--) {
    const drunk = [0, 0, ...(ago % 3 ? [0] : []), ...[1, 2, 3, 4, 5].filter((i) => (ago + 4) % drinks[i]![4] === 0)]
    for (const [n, i] of drunk.entries())
      await call('updateDrinkLog', { type: ids[i], capacity: drinks[i]![3], time: day(ago) }, ago + (drunk.length - n) / 17)
  }
  await call('listDrinkLog', { time: day(0) })
  await call('AppCountDrink', { time: day(0) })
}
