import { matter } from '@model/books/tarbar/matter'
import { calendarEvent } from '@model/calendarEvent'
import { DAILY, type Repeat } from '@model/repeat'
import { beforeEach, describe, expect, test, vi } from 'vitest'

vi.mock('@/shell/system', () => ({ system: { platform: 'browser' } }))
vi.mock('@/shell/dialogs', () => ({ modal: vi.fn(async () => true) }))
vi.mock('@/shell/notice', () => ({ hideLoading: vi.fn(), toast: vi.fn() }))
vi.mock('@/shell/notifications', () => ({ notifications: { on: vi.fn() } }))
vi.mock('./ringing', () => ({ ringToday: vi.fn() }))
const sent = vi.hoisted(() => vi.fn(async (..._sent: unknown[]) => ({ code: 200, msg: '', data: 5 })))
vi.mock('./api', () => ({ $api: {}, ownOperations: (kind: string) => ({ save: sent.bind(null, kind), remove: sent.bind(null, kind) }) }))
vi.mock('./requset', () => ({ isDone: ({ code }: { code: number }) => code === 200, isLost: ({ code }: { code: number }) => code === -1 }))

const stored = new Map<string, string>()
const page: Pick<Window, 'tessalyPlugins' | 'tessalyDesktop'> = {}
vi.stubGlobal('window', page)
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, text: string) => stored.set(key, text),
})
for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {})

const { system } = (await import('@/shell/system')) as unknown as { system: { platform: string } }
const { modal } = await import('@/shell/dialogs')
const { toast } = await import('@/shell/notice')
const { remindersOf, removeWithReminders, saveWithReminders } = await import('./reminders')
type Reminded = Parameters<typeof saveWithReminders>[0]

/*
 * A simple replacement for each of the real calendars. It stores what it gets, deletes exactly what is named, and refuses
 * everything while `isBroken`.
 */
interface Rings {
  id: string
  key?: string
  text: string
  at: string
  rule: string
}
let calendar: Rings[] = []
let isBroken = false
let count = 0
const keep = (ring: Omit<Rings, 'id'>) => calendar[calendar.push({ id: String(++count), ...ring }) - 1]!.id
const drop = (gone: (ring: Rings) => boolean | '' | undefined) => void (calendar = calendar.filter((ring) => !gone(ring)))
const clockOf = (ms: number) => new Date(ms).toTimeString().slice(0, 5)

const desktopHost: Window['tessalyDesktop'] = {
  isDesktop: true,
  calendar: {
    async addEvent({ eventKey, body, startAt, rrule }) {
      if (isBroken) throw new Error('refused')
      keep({ key: eventKey, text: body, at: clockOf(startAt), rule: rrule })
    },
    async deleteEvents({ ids, eventKey, eventKeyPrefix, all }) {
      if (isBroken) throw new Error('refused')
      drop(
        ({ id, key }) => all || ids.includes(id) || (eventKey && key === eventKey) || (eventKeyPrefix && key!.startsWith(eventKeyPrefix)),
      )
    },
  },
}

type Payload = Record<'times' | 'eventIds', string[]> & Record<'eventKey' | 'subtitle' | 'repeatTime', string> & { repeatType: number }
const phoneWidget = {
  addHabitCalendarEvents(data: object, done: (answer: unknown) => void) {
    const { times, eventKey: key, subtitle: text, repeatType, repeatTime } = data as Payload
    if (isBroken) return done({ code: 3, msg: '没有日历权限' })
    done({ code: '0', eventIds: times.map((at) => keep({ key, text, at, rule: `${repeatType}:${repeatTime}` })).join(', ') })
  },
  deleteCalendarEvents(data: object, done: (answer: unknown) => void) {
    const { eventIds, eventKey } = data as Payload
    if (isBroken) return done({ code: 3, msg: '没有日历权限' })
    drop(({ id, key }) => (eventIds.length ? eventIds.includes(id) : key === eventKey && !key.endsWith('new')))
    done({ code: 0, deleted: eventIds })
  },
}

const calendarStore = {
  timeZone: 'Asia/Shanghai',
  hasPermission: () => !isBroken,
  requestPermission: async () => ({ deniedPresent: ['android.permission.WRITE_CALENDAR'] }),
  query: () => [{ _id: '5', name: 'tsy' }],
  insert(address: string, row: Record<string, string | number>) {
    if (!address.endsWith('/events')) return `${address}/1`
    return `${address}/${keep({ text: String(row.eventLocation), at: clockOf(Number(row.dtstart)), rule: String(row.rrule ?? '') })}`
  },
  remove(address: string) {
    drop(({ id }) => address.endsWith(`/events/${id}`))
    return 1
  },
}

const roads = {
  desktop: () => (page.tessalyDesktop = desktopHost),
  ios: () => (page.tessalyPlugins = { TimelineWidget: phoneWidget }),
  android: () => (page.tessalyPlugins = { CalendarProvider: calendarStore }),
}

beforeEach(() => {
  calendar = [...others]
  isBroken = false
  stored.clear()
  vi.clearAllMocks()
  vi.useFakeTimers({ now: new Date(2026, 2, 14, 9, 30) })
})
function takeRoad(platform: keyof typeof roads) {
  page.tessalyDesktop = page.tessalyPlugins = undefined
  system.platform = platform
  roads[platform]()
}

const kind = {
  kind: 'schedule' as const,
  prefix: 'timeline:',
  title: 'Tessaly-日程提醒',
  text: (name: string) => `宝子，${name}开始了`,
  strict: ['desktop', 'ios'] as const,
}
const run = (name: string, time: string): Reminded => ({
  kind,
  userId: 7,
  name,
  series: [{ day: '2026-03-16', times: [time], repeat: DAILY }],
})
/** An event of somebody else, and events of records whose name or id begins in the same way. */
const others = [
  { id: '1000', key: 'dentist', text: '牙医', at: '10:00', rule: '' },
  { id: '1001', key: 'timeline:7:跑步机:08:00:00', text: '宝子，跑步机开始了', at: '08:00', rule: '' },
  { id: '1002', key: 'timeline:51', text: '宝子，写字开始了', at: '08:00', rule: '' },
]
const texts = () => {
  expect(calendar).toEqual(expect.arrayContaining(others))
  return calendar.flatMap((ring) => (others.some(({ id }) => id === ring.id) ? [] : [`${ring.at} ${ring.text}`]))
}
/** Waits for the result, and lets the timers run. */
async function settled<T>(work: Promise<T>): Promise<T> {
  await vi.runAllTimersAsync()
  return work
}
const answer = (code: number) => vi.fn(async (_fields?: object) => ({ code, msg: '', data: 5 }))

const before = ['08:00 宝子，跑步开始了']
const after = ['07:30 宝子，晨跑开始了']
describe.each([
  // Which events exist after an edit that was saved or refused, and whether the record is sent if the calendar fails.
  { platform: 'desktop', on: 1, saved: after, refused: before, sent: false },
  { platform: 'ios', on: 1, saved: after, refused: before, sent: false },
  { platform: 'android', on: 1, saved: after, refused: before, sent: true },
  // The desktop host finds events by name, so it deletes them first. As reminders are off, they aren't added again.
  { platform: 'desktop', on: 0, saved: [], refused: [], sent: false },
  { platform: 'ios', on: 0, saved: [], refused: before, sent: true },
  { platform: 'android', on: 0, saved: [], refused: before, sent: true },
] as const)('$platform, with the calendar switch at $on', ({ platform, on, saved, refused, sent }) => {
  let record: Reminded
  beforeEach(async () => {
    takeRoad(platform)
    const send = answer(200)
    await settled(saveWithReminders(run('跑步', '08:00:00'), send))
    expect(texts()).toEqual(before)
    record = { ...run('跑步', '08:00:00'), id: 5, ...send.mock.calls[0]![0] }
    stored.set('tessaly:remindSound', JSON.stringify({ calendarReminder: on }))
  })

  test('a saved record has its new reminders, and not the old ones', async () => {
    await settled(saveWithReminders({ ...run('晨跑', '07:30:00'), id: 5 }, answer(200), record))
    expect(texts()).toEqual(saved)
  })
  test('if the record is saved on a device with a calendar, its reminders leave the feed, and they keep ringing on other devices if the calendar is off here', async () => {
    const send = answer(200)
    await settled(saveWithReminders({ ...run('晨跑', '07:30:00'), id: 5 }, send, record))
    const feed = on ? { events: [] } : { events: [{ body: '宝子，晨跑开始了' }], isOff: true }
    expect(send.mock.calls).toMatchObject([[{ calendarEvents: { kind: 'schedule', id: 5, ...feed } }]])
  })
  test('a refused save changes nothing, and the reminders can still be found', async () => {
    expect(await settled(saveWithReminders({ ...run('晨跑', '07:30:00'), id: 5 }, answer(500), record))).toMatchObject({ code: 500 })
    expect(texts()).toEqual(refused)
    await settled(removeWithReminders(record, answer(200)))
    expect(texts()).toEqual([])
  })
  test('a record that is saved twice only rings once: after a conflict, and after a lost reply', async () => {
    const next = { ...run('晨跑', '07:30:00'), id: 5 }
    await settled(saveWithReminders(next, answer(409), record))
    const lost = answer(-1)
    await settled(saveWithReminders(next, lost, record))
    await settled(saveWithReminders(next, answer(200), { ...next, ...lost.mock.calls[0]![0] }))
    expect(texts()).toEqual(saved)
  })
  test("if the calendar refuses, the record isn't saved, where that is required", async () => {
    isBroken = true
    const send = answer(200)
    await settled(saveWithReminders({ ...run('晨跑', '07:30:00'), id: 5 }, send, record))
    expect(send).toHaveBeenCalledTimes(sent ? 1 : 0)
    expect(modal).toHaveBeenCalledTimes(sent ? 0 : 1)
    expect(texts()).toEqual(before)
  })
  test('if a deletion is refused, the record keeps ringing until the next one', async () => {
    await settled(removeWithReminders(record, answer(-1)))
    expect(texts()).toEqual(on ? before : [])
    await settled(removeWithReminders(record, answer(200)))
    expect(texts()).toEqual([])
  })
  test('a refused new record leaves no reminders behind', async () => {
    calendar = [...others]
    await settled(saveWithReminders(run('游泳', '18:00:00'), answer(500)))
    expect(texts()).toEqual([])
  })
})

test('on the desktop, records with the same name keep their own reminders', async () => {
  takeRoad('desktop')
  const [morning, evening] = [run('吃药', '08:00:00'), run('吃药', '20:00:00')]
  const twin = { ...morning, id: 7 }
  for (const [record, id] of [
    [morning, 5],
    [evening, 6],
    [morning, 7],
  ] as const)
    await saveWithReminders(record, async () => ({ code: 200, msg: '', data: id }))
  await removeWithReminders({ ...morning, id: 5 }, answer(200))
  expect(texts()).toEqual(['20:00 宝子，吃药开始了', '08:00 宝子，吃药开始了'])
  await saveWithReminders({ ...run('维生素', '09:00:00'), id: 7 }, answer(200), twin)
  expect(texts()).toEqual(['20:00 宝子，吃药开始了', '09:00 宝子，维生素开始了'])
})

test('on the desktop, events whose keys contain the name are deleted with their record, and no others are', async () => {
  takeRoad('desktop')
  for (const at of ['08:00', '20:00']) calendar.push({ id: at, key: `timeline:7:吃药:${at}:00`, text: '吃药', at, rule: '' })
  await saveWithReminders({ ...run('吃药', '09:00:00'), id: 5 }, answer(200), { ...run('吃药', '08:00:00'), id: 5 })
  expect(texts()).toEqual(['20:00 吃药', '09:00 宝子，吃药开始了'])
})

const WEEK: Repeat = { each: 'week', days: [1, 3, 0] }
test.each<[Repeat, string, string, isHabit?: boolean]>([
  [{ each: 'once' }, '0:2026-03-16', ''],
  [DAILY, '1:2026-03-16', 'FREQ=DAILY;INTERVAL=1'],
  [{ each: 'day', step: 3 }, '4:2', 'FREQ=DAILY;INTERVAL=3'],
  [WEEK, '2:2,4,1', 'FREQ=WEEKLY;WKST=SU;BYDAY=MO,WE,SU'],
  [{ each: 'month', days: [1, 15] }, '3:1,15', 'FREQ=MONTHLY;BYMONTHDAY=1,15'],
  [{ each: 'year', dates: ['03-08'] }, '5:03-08', 'FREQ=YEARLY;BYMONTH=3;BYMONTHDAY=8'],
  [WEEK, '0:1,3,0', 'FREQ=WEEKLY;INTERVAL=1;WKST=SU;BYDAY=MO,WE,SU', true],
  [{ each: 'day', step: 3 }, '1:3', 'FREQ=DAILY;INTERVAL=3', true],
])('%j becomes %s on an iPhone and %s on the desktop', async (repeat, code, rule, hasHabitCodes) => {
  const [series] = run('', '08:00').series
  const record = { ...run('吃药', '08:00'), kind: { ...kind, hasHabitCodes }, series: [{ ...series!, repeat }] }
  for (const road of ['ios', 'desktop'] as const) {
    takeRoad(road)
    await saveWithReminders(record, answer(200))
  }
  expect(calendar.slice(others.length).map((ring) => ring.rule)).toEqual([code, rule])
})

test("if a reminder can't be deleted, its record stays, unless it is always deleted", async () => {
  takeRoad('ios')
  isBroken = true
  const send = answer(200)
  expect(await removeWithReminders({ ...run('跑步', '08:00:00'), id: 5, eventIds: '3' }, send)).toBeUndefined()
  expect(toast).toHaveBeenCalledWith('没有日历权限')
  expect(send).not.toHaveBeenCalled()
  const record = { ...run('跑步', '08:00:00'), kind: { ...kind, alwaysDeleted: true }, id: 5, eventIds: '3' }
  expect(await removeWithReminders(record, send)).toMatchObject({ code: 200 })
})

test("an archived record doesn't ring until it is restored", async () => {
  takeRoad('ios')
  const record = { ...run('跑步', '08:00:00'), id: 5 }
  for (const isSilent of [false, true, false]) {
    await settled(saveWithReminders({ ...record, isSilent }, answer(200), record))
    expect(texts()).toEqual(isSilent ? [] : before)
  }
})

test('a habit rings at each of its times', async () => {
  takeRoad('ios')
  const [series] = run('早起', '07:00').series
  const habit = { ...run('早起', ''), kind: { ...kind, isHabit: true }, id: 9, series: [{ ...series!, times: ['07:00', '21:30'] }] }
  const send = answer(200)
  await saveWithReminders(habit, send)
  expect(texts()).toEqual(['07:00 宝子,要早起了哦', '21:30 宝子,要早起了哦'])
  await removeWithReminders({ ...habit, ...send.mock.calls[0]![0] }, answer(200))
  expect(texts()).toEqual([])
})

test('in a browser, the reminders are sent with the record', async () => {
  takeRoad('ios')
  page.tessalyPlugins = undefined
  const send = answer(200)
  await saveWithReminders({ ...run('跑步', '08:00:00'), id: 5 }, send)
  stored.set('tessaly:remindSound', JSON.stringify({ calendarReminder: 0 }))
  await saveWithReminders({ ...run('跑步', '08:00:00'), id: 5 }, send)
  const event = { body: '宝子，跑步开始了', startTime: '2026-03-16 08:00:00', rrule: 'FREQ=DAILY;INTERVAL=1' }
  expect(send.mock.calls).toEqual([
    [{ calendarEvents: { kind: 'schedule', id: 5, events: [expect.objectContaining(event)] } }],
    [{ calendarEvents: { kind: 'schedule', id: 5, events: [expect.objectContaining(event)], isOff: true } }],
  ])
})

test('a book only declares its kind once, and its records and reminders are saved and deleted under it', async () => {
  takeRoad('ios')
  page.tessalyPlugins = undefined
  const reminders = remindersOf(matter, {
    title: '事项',
    text: (name) => `${name}到了`,
    nameOf: ({ title }) => title,
    // A form that has no field for the time leaves it empty.
    ringsOf: ({ warnTime }) => (warnTime.length ? [{ day: '', times: [warnTime] }] : []),
  })
  await reminders.save({ userId: 7, title: '跑步', warnTime: '08:00' }, { title: '跑步' }, undefined)
  await reminders.save({ userId: 7, id: 5, title: '跑步' }, { id: 5, title: '跑步' }, undefined)
  await reminders.remove({ userId: 7, id: 5 })
  expect(sent.mock.calls).toEqual([
    [
      'matter',
      { title: '跑步', calendarEvents: { kind: 'matter', id: undefined, events: [expect.objectContaining({ body: '跑步到了' })] } },
    ],
    ['matter', { id: 5, title: '跑步', calendarEvents: { kind: 'matter', id: 5, events: [] } }],
    ['matter', 5],
  ])
})

test('reminders can be saved for the longest names, and where the browser has no time zone', async () => {
  takeRoad('ios')
  page.tessalyPlugins = undefined
  const format = vi.spyOn(Intl, 'DateTimeFormat').mockReturnValue({ resolvedOptions: () => ({ timeZone: 'Etc/Unknown' }) } as never)
  const send = answer(200)
  await saveWithReminders(run('晨'.repeat(2000), '08:00'), send)
  format.mockRestore()
  const [event] = (send.mock.calls[0]![0] as { calendarEvents: { events: Record<string, unknown>[] } }).calendarEvents.events
  for (const [name, value] of Object.entries(event!)) expect(() => calendarEvent.fields[name as 'zone'].read(value), name).not.toThrow()
  expect(event).toMatchObject({ zone: '', body: expect.stringMatching(/^宝子，晨+开始了$/) })
})

test('a series that repeats every few days needs a fixed first day', async () => {
  const series = [{ day: '', times: ['08:00'], repeat: { each: 'day', step: 3 } as const }]
  await expect(saveWithReminders({ ...run('浇花', ''), series }, answer(200))).rejects.toThrow('first day')
})
