import { expect, test } from 'vitest'
import { minuteLabel } from '../../day'
import { periodAround } from '../../period'
import { sharesOf } from './shares'
import { type TimeEntry, byPartOfDay, inLanes, minutesCovered, segmentsOf, studyEdit, withGaps } from './time'

/** "3 22:00:00" is that time on 3 May 2026. */
const times = (start: string, end: string) => ({ startTime: `2026-05-0${start}`, endTime: `2026-05-0${end}` })
const entry = (start: string, end: string): TimeEntry => ({
  id: 1,
  name: '读',
  itemId: 2,
  itemType: 'time',
  time: `2026-05-0${start[0]}`,
  remark: '',
  ...times(start, end),
})

test.each([
  ['nothing', [], '凌晨 00:00-24:00'],
  ['until the next day', [entry('3 22:00:00', '4 02:00:00')], '凌晨 00:00-22:00; 晚上 读22:00-24:00'],
  ['from the day before', [entry('2 22:00:00', '3 02:00:00')], '凌晨 读00:00-02:00 02:00-24:00'],
  ['ended at midnight', [entry('2 22:00:00', '3 00:00:00')], '凌晨 00:00-24:00'],
  ['for the whole day', [entry('1 22:00:00', '5 02:00:00')], '凌晨 读00:00-24:00'],
  ['a second after a full minute', [entry('3 10:00:59', '3 10:01:00')], '凌晨 00:00-10:00; 上午 读10:00-10:01 10:01-24:00'],
  [
    'overlapping, and one inside another',
    [entry('3 10:00:00', '3 12:00:00'), entry('3 09:00:00', '3 11:00:00'), entry('3 10:30:10', '3 10:30:50')],
    '凌晨 00:00-09:00; 上午 读09:00-11:00 读10:00-12:00 读10:30-10:30; 下午 12:00-24:00',
  ],
])('a day with its gaps: %s', (_, entries, expected) => {
  const parts = [...byPartOfDay(withGaps(segmentsOf(entries, '2026-05-03')))].map(([title, items]) =>
    [title, ...items.map((item) => `${item.entry?.name ?? ''}${minuteLabel(item.startMinute)}-${minuteLabel(item.endMinute)}`)].join(' '),
  )
  expect(parts.join('; ')).toBe(expected)
})

test('records only share the width if they overlap, or if the later one would cover the name of a short one', () => {
  const hours = '08:00-09:00 09:00-12:00 09:00-10:00 10:00-11:00 12:00-13:00 13:00-13:05 13:15-14:00'.split(' ')
  const entries = hours.map((text) => text.split('-')).map(([start, end]) => entry(`3 ${start}:00`, `3 ${end}:00`))
  expect(inLanes(segmentsOf(entries, '2026-05-03')).map(({ lane, lanes }) => `${lane}/${lanes}`)).toEqual([
    '0/1',
    '0/2',
    '1/2',
    '1/2',
    '0/1',
    '0/2',
    '1/2',
  ])
})

test("minutes with several records are counted once, and pauses aren't counted", () => {
  const studied = { ...times('3 19:00:00', '3 21:00:00'), duration: 90 }
  const entries = [times('3 09:00:00', '3 12:00:00'), times('3 10:00:00', '3 11:00:00'), times('3 11:30:00', '3 13:00:00'), studied]
  expect(minutesCovered(entries, '2026-05-03')).toBe(240 + 90)
  expect(minutesCovered([times('2 23:00:00', '3 02:00:00'), times('3 01:30:00', '3 02:30:00')], '2026-05-03')).toBe(150)
})

test('a study log opens its timer with the known values of its task', () => {
  const log = { ...entry('3 10:00:00', '3 11:00:00'), itemType: 'plan' as const, itemLogId: 9, planId: 4, duration: 60 }
  expect(studyEdit({ ...log, type: { name: '英语', background: '#112233' } })).toMatchObject({
    item: { id: 2, planId: 4, category: 0, name: '读', typeName: '英语', color: '#112233' },
    log: { id: 9, duration: 60, time: '2026-05-03' },
  })
  expect(studyEdit({ ...log, itemLogId: undefined })).toBe('该记录未关联学习日志，无法编辑')
  expect(studyEdit({ ...log, itemId: null })).toBe('缺少学习任务信息')
})

test.each([
  [0, { 乙: 60, 甲: 300 }, 360, '未记录 甲 乙', '日统计已记录 6h，完整度 25%，甲占比最高，未记录 18h。'],
  [0, { 甲: 36 }, 36, '未记录 甲', "日统计已记录 36'，完整度 3%，甲占比最高，未记录 23h24'。"],
  [0, { 甲: 720 }, 720, '甲 未记录', '日统计已记录 12h，完整度 50%，甲占比最高，未记录 12h。'],
  [0, { 甲: 900, 乙: 720 }, 1440, '甲 乙 未记录', '日统计已记录 24h，完整度 100%，甲占比最高。'],
  [0, { 甲: 720, 乙: 720 }, 720, '甲 乙 未记录', '日统计已记录 12h，完整度 50%，甲占比最高，未记录 12h。'],
  [1, {}, 0, '未记录', '当前范围还没有记录，先从一条时间记录开始。'],
  [2, { 甲: 1440 }, 1440, '未记录 甲', '月统计已记录 24h，完整度 3%，甲占比最高，未记录 672h。'],
] as const)('shares of period %i in a leap February: %o', (queryType, minutes, recorded, order, insight) => {
  const detail = Object.fromEntries(Object.entries(minutes).map(([name, duration]) => [name, { type: '{"icon":1}', duration }]))
  const shares = sharesOf({ detail, recorded }, periodAround(queryType, '2028-02-10'))
  expect([shares.items.map(({ name }) => name).join(' '), shares.insight]).toEqual([order, insight])
})
