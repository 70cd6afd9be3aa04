import ICAL from 'ical.js'
import type { DayRing } from '../../model/calendarEvent'
import { daysFrom } from '../../model/day'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type TestHouse, openTestHouse } from '../testHouse'

/*
 * The feed is read with a different library from the one that writes it. So the tests see what rings, when and how often, just
 * like a phone's calendar.
 */
let t: TestHouse
beforeAll(async () => {
  t = await openTestHouse()
  t.at('2026-03-13 07:00:00')
})
afterAll(() => t.close())

async function fetchFeed(address: string) {
  const reply = await t.app.inject({ url: `/prod-api/${address}` })
  return { status: reply.statusCode, type: reply.headers['content-type'], text: reply.body }
}

/** The first starts of every event in UTC, as "title: 2026-03-14T00:00:00Z …". */
async function rings(token: string, most = 3): Promise<Record<string, string[]>> {
  const { text } = await fetchFeed((await t.call('calendarFeed', {}, { token })).data)
  // The properties of the calendar itself come before its parts.
  expect(text.slice(0, text.search(/(?<=\r\n)(BEGIN|END):/))).toMatch(/^REFRESH-INTERVAL.*\r\nX-PUBLISHED-TTL/m)
  expect(text.endsWith('END:VCALENDAR\r\n')).toBe(true)
  const calendar = new ICAL.Component(ICAL.parse(text))
  for (const zone of calendar.getAllSubcomponents('vtimezone')) ICAL.TimezoneService.register(new ICAL.Timezone(zone))
  return Object.fromEntries(
    calendar.getAllSubcomponents('vevent').map((component) => {
      const event = new ICAL.Event(component)
      const starts: string[] = []
      const next = event.iterator()
      for (let at = next.next(); at && starts.length < most; at = next.next()) starts.push(at.toJSDate().toISOString().slice(0, 16))
      return [event.summary, starts]
    }),
  )
}

const event = (body: string, fields: object = {}) => ({
  title: 'Tessaly-事项提醒',
  body,
  startTime: '2026-03-14 08:00:00',
  zone: 'Asia/Shanghai',
  rrule: '',
  ...fields,
})

test('a calendar that subscribes to the feed rings at the right times', async () => {
  const { token } = t.account()
  const events = [
    event('一次;a,b'),
    event('每天', { rrule: 'FREQ=DAILY;INTERVAL=2', endDate: '2026-03-16' }),
    // 14 March is a Saturday. That isn't one of the days, so it doesn't ring.
    event('每周', { rrule: 'FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE' }),
    event('每月', { rrule: 'FREQ=MONTHLY;BYMONTHDAY=31' }),
    event('每年', { rrule: 'FREQ=YEARLY;BYMONTH=2;BYMONTHDAY=29' }),
    // The clocks change on 8 March, and it still rings at eight.
    event('纽约', { zone: 'America/New_York', startTime: '2026-03-07 08:00:00', rrule: 'FREQ=DAILY;INTERVAL=1' }),
    event('早已结束', { startTime: '2025-01-01 08:00:00' }),
    event('从未开始', { rrule: 'FREQ=WEEKLY;WKST=SU;BYDAY=MO', endDate: '2026-03-15' }),
  ]
  await t.call('updateMatter', { title: '跑步', calendarEvents: { kind: 'matter', events } }, { token })
  expect(await rings(token)).toEqual({
    '一次;a,b': ['2026-03-14T00:00'],
    每天: ['2026-03-14T00:00', '2026-03-16T00:00'],
    每周: ['2026-03-16T00:00', '2026-03-18T00:00', '2026-03-23T00:00'],
    每月: ['2026-03-31T00:00', '2026-05-31T00:00', '2026-07-31T00:00'],
    每年: ['2028-02-29T00:00', '2032-02-29T00:00', '2036-02-29T00:00'],
    纽约: ['2026-03-07T13:00', '2026-03-08T12:00', '2026-03-09T12:00'],
  })

  // The open app rings on the same days. Eight in the morning is midnight in UTC.
  const inFeed = Object.entries(await rings(token, 60))
  for (const day of daysFrom('2026-03-13', 30)) {
    const { data } = await t.call('listDayRings', { day }, { token })
    const expected = inFeed.flatMap(([text, starts]) => (starts.some((start) => start.startsWith(day)) ? [text] : []))
    expect((data as DayRing[]).map(({ text }) => text).sort(), day).toEqual(expected.sort())
  }
})

test('the open app rings on the day of the alarm, even if that is before the event', async () => {
  const { token } = t.account()
  const events = [
    event('零点', { startTime: '2026-03-14 00:00:00' }),
    event('明早', { startTime: '2026-03-14 00:05:00', lead: 0 }),
    event('后天', { startTime: '2026-03-15 09:00:00', lead: 2 * 24 * 60 }),
    event('周会到了', { startTime: '2026-03-14 09:00:00', rrule: 'FREQ=WEEKLY;WKST=SU;BYDAY=SA', lead: 7 * 24 * 60 }),
  ]
  await t.call('updateMatter', { title: '跑步', calendarEvents: { kind: 'matter', events } }, { token })
  const ringsOf = async (day: string) =>
    (await t.call('listDayRings', { day }, { token })).data.map(({ text, time, lead }: DayRing) => {
      return [text, new Date(Date.parse(`${day}T${time}Z`) - lead * 60_000).toISOString().slice(0, 16)]
    })
  expect(await ringsOf('2026-03-13')).toEqual([
    ['零点', '2026-03-13T23:59'],
    ['后天还有2天', '2026-03-13T09:00'],
  ])
  // Seven days before a weekly event is a day of its own.
  expect(await ringsOf('2026-03-14')).toEqual([
    ['明早', '2026-03-14T00:05'],
    ['周会到了', '2026-03-14T09:00'],
  ])
})

test('the open app only rings for what still holds, and says how far away a memorial day is', async () => {
  t.at('2026-03-14 07:00:00')
  const { token } = t.account()
  const send = (name: Parameters<typeof t.call>[0], data: object) => t.call(name, data, { token })
  const daily = (body: string, time: string) => event(body, { startTime: `2026-03-14 ${time}:00`, rrule: 'FREQ=DAILY;INTERVAL=1' })
  const textsOn = async (day: string) => (await send('listDayRings', { day })).data.map(({ text }: DayRing) => text).sort()
  const add = async (name: Parameters<typeof t.call>[0], kind: string, record: object, events: object[]) =>
    (await send(name, { ...record, calendarEvents: { kind, events } })).data as number

  const matterRepeat = { type: 1 }
  const matter = await add('updateMatter', 'matter', { title: '吃药', startTime: '2026-03-14 ', matterRepeat }, [daily('吃药', '13:00')])
  const schedule = await add('appAddSchedule', 'schedule', { name: '开会', startDate: '2026-03-14', repeatType: 1 }, [
    daily('开会', '14:00'),
  ])
  const run = await add('updateHabit', 'habit', { name: '跑步', warnTime: '20:00' }, [daily('跑步', '20:00')])
  const pills = ['早上的药', '中午的药'].map((text, i) => daily(text, ['08:00', '12:00'][i]!))
  const habit = await add('updateHabit', 'habit', { name: '药', warnTime: '08:00,12:00' }, pills)
  const birthday = { eventName: '妈妈生日', time: '2026-03-21' }
  await add('updateEvent', 'event', birthday, [event('宝子，妈妈生日到了', { startTime: '2026-03-21 09:00:00', lead: 7 * 24 * 60 })])
  // This begins before it is saved.
  await add('updateMatter', 'matter', { title: '早起' }, [daily('早起', '06:30')])
  const ahead = '宝子，妈妈生日还有7天'
  const all = ['中午的药', '吃药', '开会', '早上的药', '跑步']
  expect(await textsOn('2026-03-14')).toEqual([...all, ahead].sort())

  await send('updateDayView', { type: 'matter', viewItemId: matter, time: '2026-03-14', status: 1 })
  await send('appChangeSchedule', { scheduleId: schedule, time: '2026-03-14', status: 1 })
  for (const viewItemId of [run, habit]) await send('updateHabitLog', { viewItemId, time: '2026-03-14' })
  // A single check-in only stands for one of the two pills.
  expect(await textsOn('2026-03-14')).toEqual(['中午的药', '早上的药', ahead].sort())
  await send('updateHabitLog', { viewItemId: habit, time: '2026-03-14' })
  expect(await textsOn('2026-03-14')).toEqual([ahead])
  expect(await textsOn('2026-03-15')).toEqual([...all, '早起'].sort())
})

test('if a habit has as many reminders as its goal, each check-in settles the next one, also after an edit', async () => {
  t.at('2026-03-13 07:00:00')
  const { token } = t.account()
  const times = ['20:00', '00:00', '08:00', '13:00']
  const events = times.map((time) => event(time, { startTime: `2026-03-13 ${time}:00`, rrule: 'FREQ=DAILY;INTERVAL=1' }))
  const save = (id?: number) =>
    t.call(
      'updateHabit',
      { id, name: '药', warnTime: times.join(), repeatNum: 4, calendarEvents: { kind: 'habit', id, events } },
      { token },
    )
  const { data: viewItemId } = await save()
  const tick = () => t.call('updateHabitLog', { viewItemId, time: '2026-03-14' }, { token })
  const left = async () => (await t.call('listDayRings', { day: '2026-03-14' }, { token })).data.map(({ text }: DayRing) => text).sort()
  // The reminder at midnight rings a minute before, so the one in this list belongs to the next day.
  t.at('2026-03-14 08:00:00')
  await tick()
  expect(await left()).toEqual(['00:00', '08:00', '13:00', '20:00'])
  await tick()
  expect(await left()).toEqual(['00:00', '13:00', '20:00'])
  t.at('2026-03-14 12:00:00')
  await save(viewItemId)
  expect(await left()).toEqual(['00:00', '13:00', '20:00'])
  await tick()
  expect(await left()).toEqual(['00:00', '20:00'])
  await tick()
  expect(await left()).toEqual(['00:00'])
})

test("clock changes in the server's time zone don't move reminders", async () => {
  const { token } = t.account()
  const own = process.env.TZ
  // In New York, half past two doesn't exist on 8 March.
  process.env.TZ = 'America/New_York'
  const events = [event('吃药', { startTime: '2026-03-08 02:30:00', rrule: 'FREQ=DAILY;INTERVAL=1' })]
  await t.call('updateMatter', { title: '吃药', calendarEvents: { kind: 'matter', events } }, { token })
  expect(await rings(token)).toEqual({ 吃药: ['2026-03-07T18:30', '2026-03-08T18:30', '2026-03-09T18:30'] })
  process.env.TZ = own
})

test("reminders are created, moved and deleted with their record, and a refused save doesn't change them", async () => {
  const { token } = t.account()
  const send = (name: 'updateMatter', data: object) => t.call(name, data, { token })
  const { data: id } = await send('updateMatter', { title: '甲', calendarEvents: { kind: 'matter', events: [event('甲到了')] } })
  await send('updateMatter', { title: '乙', calendarEvents: { kind: 'matter', events: [event('乙到了')] } })
  const both = { 甲到了: ['2026-03-14T00:00'], 乙到了: ['2026-03-14T00:00'] }
  expect(await rings(token)).toEqual(both)

  const tooLong = '长'.repeat(101)
  expect(await send('updateMatter', { title: tooLong, calendarEvents: { kind: 'matter', events: [event('丙到了')] } })).toMatchObject({
    code: 500,
  })
  expect(
    await send('updateMatter', { id, title: tooLong, calendarEvents: { kind: 'matter', id, events: [event('丙到了')] } }),
  ).toMatchObject({ code: 500 })
  for (const bad of [{ startTime: '' }, { rrule: 'FREQ=DAILY\r\nATTACH:http://a.cn' }, { zone: 'Mars/Base' }])
    expect(
      await send('updateMatter', { id, title: '丁', calendarEvents: { kind: 'matter', id, events: [event('丁到了', bad)] } }),
    ).toMatchObject({
      code: 500,
    })
  expect(await rings(token)).toEqual(both)
  expect((await t.call('listMatter', {}, { token })).data.map((row: { title: string }) => row.title)).toEqual(['甲', '乙'])

  await send('updateMatter', {
    id,
    title: '甲',
    calendarEvents: { kind: 'matter', id, events: [event('甲到了', { startTime: '2026-03-15 09:30:00' })] },
  })
  expect(await rings(token)).toEqual({ ...both, 甲到了: ['2026-03-15T01:30'] })
  // If reminders are switched off, none are added. Those of the other devices move with their record.
  const { data: off } = await send('updateMatter', {
    title: '丙',
    calendarEvents: { kind: 'matter', events: [event('丙到了')], isOff: true },
  })
  await send('updateMatter', { id: off, title: '丙', calendarEvents: { kind: 'matter', id: off, events: [event('丙到了')], isOff: true } })
  for (const isComplete of [1, 0]) {
    await send('updateMatter', { id, isComplete, calendarEvents: { kind: 'matter', id, events: [event('甲到了')], isOff: true } })
    expect(await rings(token)).toEqual(isComplete ? { 乙到了: both.乙到了 } : both)
  }
  await t.call('deleteMatter', {}, { token, id })
  expect(await rings(token)).toEqual({ 乙到了: ['2026-03-14T00:00'] })
})

test('reminders belong to the record that they name, whichever operation sends them', async () => {
  const { token } = t.account()
  const { data: id } = await t.call('updateHabit', { name: '跑步' }, { token })
  const tick = (calendarEvents: object) => t.call('updateHabitLog', { viewItemId: id, time: '2026-03-14', calendarEvents }, { token })
  for (const body of ['早上跑步', '晚上跑步']) await tick({ kind: 'habit', id, events: [event(body)] })
  expect(Object.keys(await rings(token))).toEqual(['晚上跑步'])
  // If the record isn't named, only the operation itself knows its id.
  for (const astray of [{ kind: 'habit' }, { kind: 'nothing', id }])
    expect(await tick({ ...astray, events: [event('跑步')] })).toMatchObject({ code: 500 })
  await t.call('deleteHabit', {}, { token, id })
  expect(await rings(token)).toEqual({})
})

test("only the feed's own address opens it, and a new address replaces the old one", async () => {
  const [mine, other] = [t.account(), t.account()]
  const { data: address } = await t.call('calendarFeed', {}, { token: mine.token })
  await t.call('calendarFeed', {}, { token: other.token })
  expect(await fetchFeed(address)).toMatchObject({ status: 200, type: 'text/calendar; charset=utf-8' })
  expect((await t.call('calendarFeed', {}, { token: mine.token })).data).toBe(address)

  const [id] = /\d+/.exec(address)!
  const guesses = [`calendar/${id}.ics`, `calendar/${id}-.ics`, address.replace(/.\.ics/, '~.ics'), address.replace(id, String(+id + 1))]
  for (const guess of guesses) expect((await fetchFeed(guess)).status, guess).toBe(404)

  const { data: renewed } = await t.call('renewCalendarFeed', {}, { token: mine.token })
  expect((await fetchFeed(address)).status).toBe(404)
  expect((await fetchFeed(renewed)).status).toBe(200)
})
