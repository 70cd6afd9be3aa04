import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Entry } from '../../../model/books/travel/trip'
import type { OperationName } from '../../../model/operations'
import { type TestHouse, openTestHouse } from '../../testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

/** Four days across a leap day. Each one has a night's lodging. */
async function planned() {
  const { token } = t.account()
  const call = (name: OperationName, data: object) => t.call(name, data, { token })
  const { data: id } = await call('updateTravel', { name: '春游', startTime: '2024-02-27', endTime: '2024-03-01' })
  const days = ['2024-02-27', '2024-02-28', '2024-02-29', '2024-03-01', '2024-03-02']
  const nights: number[] = []
  for (const [i, day] of days.slice(0, 4).entries()) {
    const times = { startTime: `${day} 22:00:00`, endTime: `${days[i + 1]} 08:00:00` }
    nights.push((await call('updateTravelDetail', { travelId: id, type: 4, name: `夜${i + 1}`, day, ...times })).data)
  }
  async function plan() {
    const { travel, travelDetails } = (await call('detailsTravel', { id })).data
    return [`${travel.startTime} ${travel.endTime}`, ...travelDetails.map(({ name, day }: Entry) => `${name} ${day.slice(5)}`)]
  }
  return { call, id, nights, plan }
}

test('a new start moves the trip and its entries once, however often it is sent', async () => {
  const { call, id, plan } = await planned()
  for (const _ of [1, 2]) expect((await call('updateTravelDay', { travelId: id, day: '2024-12-30' })).code).toBe(200)
  expect(await plan()).toEqual(['2024-12-30 2025-01-02', '夜1 12-30', '夜2 12-31', '夜3 01-01', '夜4 01-02'])
  expect((await call('detailsTravel', { id })).data.travelDetails[1]).toMatchObject({
    startTime: '2024-12-31 22:00:00',
    endTime: '2025-01-01 08:00:00',
  })
})

test('a day is deleted with the entries that the user saw there, and later days move forward', async () => {
  const { call, id, nights, plan } = await planned()
  const drop = { id, droppedDay: '2024-02-28', droppedIds: [nights[1]] }
  expect((await call('updateTravel', drop)).code).toBe(200)
  // By now, that day has another night, and another phone has added one to an empty day.
  expect((await call('updateTravel', drop)).msg).toBe('行程已有变化，请看过再删')
  expect((await call('updateTravel', { id, droppedDay: '2024-02-27', droppedIds: [] })).msg).toBe('行程已有变化，请看过再删')
  expect(await plan()).toEqual(['2024-02-27 2024-02-29', '夜1 02-27', '夜3 02-28', '夜4 02-29'])
})

test('a day keeps its pictures when the entry that stores them is moved or deleted', async () => {
  const { call, id, nights } = await planned()
  const days = async () =>
    (await call('detailsTravel', { id })).data.travelDetails
      .filter(({ images }: { images: string }) => images)
      .map(({ day, images }: { day: string; images: string }) => `${day} ${images}`)
  await call('updateTravelDetail', { id: nights[0], images: 'a.jpg' })
  await call('updateTravelDetail', { id: nights[0], day: '2024-02-29', startTime: '2024-02-29 20:00:00', endTime: '2024-02-29 22:00:00' })
  expect(await days()).toEqual(['2024-02-27 a.jpg'])
  await call('updateTravelDetail', { id: nights[1], images: 'b.jpg' })
  await call('deleteTravelDetail', { id: nights[1] })
  expect(await days()).toEqual(['2024-02-27 a.jpg', '2024-02-28 b.jpg'])
})

test('a change that would leave an entry outside its trip is refused, and nothing is changed', async () => {
  const { call, id, nights, plan } = await planned()
  const before = await plan()
  for (const [name, data, msg] of [
    ['updateTravel', { id, endTime: '2024-02-29' }, '有行程安排不在所选日期内'],
    ['updateTravel', { id, startTime: '2024-03-02' }, '开始时间不能晚于结束时间'],
    ['updateTravel', { id, droppedDay: '2024-02-26' }, '行程已有变化，请看过再删'],
    ['updateTravelDetail', { id: nights[0], day: '2024-03-02' }, '选择的日期不在行程范围内'],
    ['updateTravelDetail', { id: nights[0], endTime: '2024-02-27 21:00:00' }, '结束时间不能早于开始时间'],
    ['updateTravelDay', { travelId: id, day: '2024-02-30' }, '日期格式不正确'],
    ['updateTravelDay', { travelId: id, day: '9999-12-28' }, '结束时间格式不正确'],
  ] as const)
    expect((await call(name, data)).msg).toBe(msg)
  expect(await plan()).toEqual(before)
})

test('a flight may land before it starts, but the same entry without it may not', async () => {
  const { call, id: travelId } = await planned()
  const times = { day: '2024-02-28', startTime: '2024-02-28 13:00:00', endTime: '2024-02-28 08:30:00' }
  const { data: id } = await call('updateTravelDetail', { travelId, type: 1, travelWay: 2, ...times })
  expect(id).toBeGreaterThan(0)
  expect((await call('updateTravelDetail', { id, travelWay: 1 })).msg).toBe('结束时间不能早于开始时间')
})

test('the years add up, and a trip is deleted with its rows', async () => {
  const { call, id, nights } = await planned()
  const { data: row } = await call('updateTravelItem', { travelId: id, type: 1, name: '' })
  async function cost(travelId: number, day: string, price: number, extra = 0) {
    const otherItem = JSON.stringify([{ name: '托运', price: extra }])
    await call('updateTravelDetail', { travelId, type: 2, day, startTime: `${day} 09:00:00`, endTime: `${day} 10:00:00`, price, otherItem })
  }
  await cost(id, '2024-02-27', 0.1)
  const trip = async (name: string, startTime: string, endTime: string) => (await call('updateTravel', { name, startTime, endTime })).data
  await cost(await trip('跨年', '2024-12-31', '2025-01-02'), '2025-01-01', 0.1, 0.1)
  await cost(await trip('元旦', '2025-01-01', '2025-01-01'), '2025-01-01', 234.5)
  expect((await call('listTravelCountByYear', {})).data).toMatchObject({
    travels: [{ name: '元旦' }, { name: '跨年' }, { name: '春游' }],
    travelsTotalAmount: 234.8,
    amountList: { 2024: 0.3, 2025: 234.5 },
    numList: { 2024: 2, 2025: 1 },
  })
  await call('deleteTravel', { id })
  expect((await call('deleteTravelDetail', { id: nights[0] })).msg).toBe('记录不存在')
  expect((await call('deleteTravelItem', { id: row })).msg).toBe('记录不存在')
})
