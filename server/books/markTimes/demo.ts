import { THING_CATEGORIES } from '../../../model/books/markTimes/thing'
import { type Definition, quickContent } from '../../../model/books/markTimes/values'
import type { Demo } from '../../demo'

const COLOURS = ['#F0917F', '#78B4EC', '#9CCB78']
const options = (...names: string[]) => names.map((name, i) => ({ name, color: COLOURS[i] }))

const run: Definition[] = [
  { name: '距离', type: 1, unit: '公里', required: 1 },
  { name: '路线', type: 3, property: options('河边', '公园', '操场') },
  { name: '拉伸', type: 5, required: 1 },
  { name: '状态', type: 7, default: 5 },
]
const haircut: Definition[] = [
  { name: '花费', type: 1, unit: '元' },
  { name: '理发师', type: 2, default: '小林' },
  { name: '项目', type: 4, property: options('剪', '染', '洗') },
  { name: '照片', type: 6 },
]
const coffee: Definition[] = [{ name: '杯数', type: 1, unit: '杯', default: '1' }]

export async function demo({ call, day, days }: Demo) {
  const health = await call('updateTypeCommon', { name: '健康', category: THING_CATEGORIES })
  const home = await call('updateTypeCommon', { name: '家务', category: THING_CATEGORIES })
  const add = (name: string, icon: number, color: string, type: number, fields: Definition[], remark: 0 | 1) =>
    call('updateThing', { name, icon, color, type, config: JSON.stringify(fields), remark }, days)
  const ids = {
    run: await add('跑步', 51, '#F0917F', health, run, 0),
    coffee: await add('喝咖啡', 119, '#C9A27E', health, coffee, 1),
    plants: await add('浇花', 17, '#8DB596', home, [], 1),
    haircut: await add('理发', 14, '#B8A9C9', 0, haircut, 0),
    pills: await add('吃感冒药', 13, '#78B4EC', health, [], 1),
  }

  for (let ago = days; ago >= 0; ago--) {
    const note = (thingId: number, clock: string, content: object[], fields?: Definition[], note = '') =>
      call(
        'updateThingRecord',
        { thingId, time: `${day(ago)} ${clock}`, note, content: JSON.stringify(content), remark: fields && JSON.stringify(fields) },
        ago,
      )
    if (ago % 3 === 0) {
      const values = [
        { 距离: String(3 + (ago % 4) * 1.5) },
        { 路线: ago % 2 ? '公园' : '河边' },
        { 拉伸: ago % 9 < 6 },
        { 状态: 5 - (ago % 4) },
      ]
      await note(ids.run, '06:50:00', values, run, ago % 12 ? '' : '风很舒服，最后一公里加了速')
    }
    if (ago % 7 < 5) await note(ids.coffee, '08:40:00', quickContent(coffee))
    if (ago % 4 === 2) await note(ids.plants, '19:10:00', [])
    if (ago % 35 === 16) await note(ids.haircut, '15:30:00', [{ 花费: '68' }, { 理发师: '小林' }, { 项目: ['剪', '洗'] }], haircut)
    if (ago > 20 && ago < 25) await note(ids.pills, '21:00:00', [])
  }
  await call('updateThing', { id: ids.pills, status: 1 }, 19)
  await call('appSortThing', [{ id: ids.coffee }, { id: ids.run }])

  // A record that was added by mistake and deleted.
  const slip = await add('跑', 51, '#F0917F', 0, [], 1)
  await call('deleteThingRecord', { id: await call('updateThingRecord', { thingId: slip, time: `${day(0)} 07:00:00` }) })
  await call('deleteThing', { id: slip })

  await call('listThing', { status: 0 })
  await call('listThingRecord', { thingId: ids.run, queryTime: day(0) })
  await call('countThing', { queryType: 1, queryTime: day(0), status: 0 })
}
