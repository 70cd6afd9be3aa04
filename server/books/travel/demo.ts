import { FOOD, LODGING, SIGHT, TRANSPORT } from '../../../model/books/travel/trip'
import type { Save } from '../../../model/kinds'
import type { Demo } from '../../demo'

type Planned = [day: number, from: string, to: string, entry: Save<'travelDetail'>]

const ride = (travelWay: 1 | 2 | 3 | 8, startAddress: string, endAddress: string, price: number) =>
  ({ type: TRANSPORT, travelWay, startAddress, endAddress, price }) as const
const extra = (name: string, price: number) => JSON.stringify([{ name, price }])
const picture = (n: number) => `../../static/bgday/${n}.jpg`

const YUNNAN: Planned[] = [
  [0, '08:20', '11:50', { ...ride(2, '上海虹桥', '大理凤仪', 1760), otherItem: extra('行李托运', 120), images: picture(1) }],
  [0, '13:00', '14:00', { type: FOOD, name: '人民路菌子火锅', price: 186, remark: '一定要煮够二十分钟' }],
  [0, '20:00', '08:00', { type: LODGING, name: '洱海边的小院', price: 880, remark: '连住两晚，露台能看日出' }],
  [1, '09:00', '12:00', { ...ride(3, '才村码头', '喜洲古镇', 60), images: picture(3) }],
  [1, '14:00', '17:00', { type: SIGHT, name: '苍山洗马潭', price: 70, otherItem: extra('索道', 560) }],
  [2, '09:30', '11:20', ride(1, '大理', '丽江', 160)],
  [2, '15:00', '18:00', { type: SIGHT, name: '束河古镇', remark: '傍晚人少，适合拍照' }],
  [2, '21:00', '08:00', { type: LODGING, name: '雪山观景客栈', price: 760 }],
  [3, '07:30', '15:00', { type: SIGHT, name: '玉龙雪山 · 蓝月谷', price: 200, otherItem: extra('观光车', 40), images: picture(5) }],
  [3, '18:30', '19:30', { type: FOOD, name: '腊排骨火锅', price: 138.5 }],
  [4, '14:10', '17:30', ride(2, '丽江三义', '上海虹桥', 1580)],
]
const weekend = (city: string): Planned[] => [
  [0, '08:00', '10:00', ride(1, '上海', city, 292)],
  [0, '19:00', '08:00', { type: LODGING, name: '老城里的民宿', price: 420 }],
  [1, '09:00', '12:00', { type: SIGHT, name: `${city}博物馆`, otherItem: extra('讲解', 30) }],
  [1, '17:00', '19:00', ride(1, city, '上海', 292)],
]
const CITIES = ['杭州', '南京', '苏州', '厦门', '青岛', '绍兴', '泉州']
const PACKED = [
  [1, '身份证'],
  [2, '冲锋衣'],
  [2, '遮阳帽'],
  [3, '防晒霜'],
  [5, '充电宝'],
  [5, '相机'],
] as const

export async function demo({ call, day, days }: Demo) {
  async function plan(ago: number, trip: Save<'travel'>, planned: Planned[]) {
    const span = { startTime: day(ago), endTime: day(ago - planned.at(-1)![0]) }
    const id = await call('updateTravel', { startCity: '上海', peopleNum: 2, ...span, ...trip })
    for (const [n, from, to, entry] of planned) {
      const times = { startTime: `${day(ago - n)} ${from}:00`, endTime: `${day(ago - n - +(to < from))} ${to}:00` }
      await call('updateTravelDetail', { travelId: id, day: day(ago - n), ...times, ...entry })
    }
    return id
  }

  for (let ago = 20, i = 0; ago < Math.max(days, 400); ago += 110, i++) {
    const endCity = CITIES[i % CITIES.length]!
    await plan(ago, { name: `${endCity}周末散步`, endCity }, weekend(endCity))
  }
  const remark = '早晚温差大，带一件厚外套。雪山的索道票要提前三天预约。'
  const travelId = await plan(-7, { name: '风花雪月 · 滇西五日', endCity: '大理、丽江', remark, images: picture(1) }, YUNNAN)
  for (const [i, [type, name]] of PACKED.entries()) await call('updateTravelItem', { travelId, type, name, status: i % 2 ? 0 : 1 })
  await call('updateTravelDay', { travelId, day: day(-9) })
  await call('listTravelCountByYear', {})
}
