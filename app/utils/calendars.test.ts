import { beforeEach, expect, test, vi } from 'vitest'

vi.mock('@/shell/system', () => ({ system: { platform: 'android' } }))
const stored = new Map<string, string>()
const page: Pick<Window, 'tessalyPlugins' | 'tessalyDesktop'> = {}
vi.stubGlobal('window', page)
vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null })
for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {})

const { system } = (await import('@/shell/system')) as unknown as { system: { platform: string } }
const { isCalendarReminderEnabled } = await import('./reminderSettings')
const desktop = await import('./desktopCalendar')
const ios = await import('./iosCalendar')
const android = await import('@/common/sysCalender')

const setSwitch = (text: string) => stored.set('tessaly:remindSound', text)
beforeEach(() => {
  stored.clear()
  page.tessalyDesktop = undefined
  vi.useFakeTimers()
})

test('the switch is on unless its value is something other than 1', () => {
  expect(isCalendarReminderEnabled()).toBe(true)
  for (const [text, isOn] of [
    ['{"habit":0}', true],
    ['{"calendarReminder":1}', true],
    ['{"calendarReminder":"1"}', true],
    ['{"calendarReminder":0}', false],
    ['{"calendarReminder":"0"}', false],
    ['{"calendarReminder":null}', false],
    ['{"calendarReminder":2}', false],
    ['broken', true],
  ] as const) {
    setSwitch(text)
    expect(isCalendarReminderEnabled(), text).toBe(isOn)
  }
})

test('the desktop host gets complete events and exact deletions', async () => {
  await expect(desktop.addEvent({ startAt: 5 })).rejects.toThrow('unavailable')
  expect(await desktop.deleteEvents({ all: true })).toEqual({ deleted: [] })
  const host = { addEvent: vi.fn(async () => 'added'), deleteEvents: vi.fn(async (_: object) => 'deleted') }
  page.tessalyDesktop = { isDesktop: true, calendar: host }

  expect(await desktop.addEvent({ startAt: 0, dtstart: 9000, description: '说明' })).toBe('added')
  const event = { eventKey: '', title: 'Tessaly提醒', body: '说明', startAt: 9000, endAt: '', inAdvance: 0, rrule: '' }
  expect(host.addEvent).toHaveBeenCalledWith(event)
  for (const startAt of [-5, NaN]) await expect(desktop.addEvent({ startAt })).rejects.toThrow('提醒时间无效')

  await desktop.deleteEvents({ ids: '7' as never, eventKeyPrefix: undefined, all: 'true' as never })
  expect(host.deleteEvents).toHaveBeenCalledWith({ ids: [], eventKey: '', eventKeyPrefix: '', all: false })
  setSwitch('{"calendarReminder":0}')
  expect(await desktop.addEvent({})).toEqual({ disabled: true })
  expect(host.addEvent).toHaveBeenCalledTimes(1)
})

test('the iOS plug-in gets times and texts, and its errors are passed on', async () => {
  const habit = { habitId: 3, name: '早起', warnTimeArr: '08:00, 12:30,,', repeatType: '2' }
  expect(await ios.addHabitEvents(habit)).toEqual([])
  system.platform = 'mac'
  page.tessalyPlugins = {}
  await expect(ios.addHabitEvents(habit)).rejects.toEqual({ code: -10, msg: 'iOS日历插件不可用' })
  let reply: unknown = { code: '0', eventIds: '7, 9' }
  const plugin = vi.fn((_: object, done: (answer: unknown) => void) => done(reply))
  page.tessalyPlugins = { TimelineWidget: { addHabitCalendarEvents: plugin, deleteCalendarEvents: plugin } }

  expect(await ios.addHabitEvents(habit)).toEqual(['7', '9'])
  const common = { notes: '', repeatTime: '', reminderMinutes: 1, durationMinutes: 60 }
  const texts = { title: 'Tessaly-习惯提醒', subtitle: '宝子,要早起了哦', habitId: 3 }
  expect(plugin.mock.lastCall![0]).toEqual({ ...common, ...texts, times: ['08:00', '12:30'], repeatType: 2 })
  await ios.addReminderEvents({ name: '会议', warnTimeArr: [' 09:00', '', null] })
  const reminder = { title: 'Tessaly-提醒', subtitle: '宝子，会议到了', eventKey: '', startDate: '', endDate: '' }
  expect(plugin.mock.lastCall![0]).toEqual({ ...common, ...reminder, times: [' 09:00'], repeatType: 0 })

  plugin.mockClear()
  expect(await ios.deleteEvents('', { title: 'Tessaly-事项提醒' })).toEqual({ code: 0, deleted: [], missing: [], failed: [] })
  expect(plugin).not.toHaveBeenCalled()
  reply = { code: 3 }
  await expect(ios.deleteEvents([], { name: '会议' })).rejects.toEqual({ code: 3 })
  reply = undefined
  await expect(ios.deleteEvents('7')).rejects.toEqual({ code: -11, msg: 'iOS日历操作失败' })
})

test("the Android phone's calendar gets valid rows, and only the named event is deleted", async () => {
  const EVENTS = 'content://com.android.calendar/events'
  const rows: (Record<string, unknown> & { address: string })[] = []
  const store = {
    timeZone: 'Asia/Shanghai',
    hasPermission: () => true,
    requestPermission: vi.fn(async () => ({})),
    query: (address: string) =>
      rows.filter((row) => row.address.startsWith(address)).map((row, i) => ({ _id: String(i + 1), name: String(row.name) })),
    insert(address: string, row: object) {
      const [table] = address.split('?')
      const id = rows.push({ address, ...row })
      return address.includes('?') ? `${table}/1?caller_is_syncadapter=true` : `${table}/${id}`
    },
    remove: vi.fn((_: string) => 1),
  }
  page.tessalyPlugins = { CalendarProvider: store }
  const start = Date.UTC(2026, 2, 14, 1)
  const add = async (fields: object) => {
    const id = android.addEvent({ title: '题', subtitle: '文', description: '', dtstart: start, inAdvance: 1, ...fields })
    await vi.runAllTimersAsync()
    return id
  }
  const lastEvent = () => rows.findLast(({ address }) => address === EVENTS)!

  expect(await add({ rrule: 'FREQ=DAILY;INTERVAL=1', dtend: start + 1_800_000 })).toBe('2')
  const common = {
    title: '题',
    eventLocation: '文',
    description: '',
    eventTimezone: 'Asia/Shanghai',
    dtstart: start,
    hasAlarm: 1,
    calendar_id: '1',
  }
  expect(rows[0]).toMatchObject({ name: 'tsy', account_type: 'LOCAL', calendar_access_level: '700' })
  expect(rows[1]).toEqual({ address: EVENTS, ...common, rrule: 'FREQ=DAILY;INTERVAL=1', duration: 'P1800S' })
  expect(rows[2]).toMatchObject({ event_id: '2', minutes: 1, method: '1' })
  await add({ rrule: 'FREQ=DAILY;INTERVAL=1', dtend: start })
  expect(lastEvent()).toMatchObject({ duration: 'P3600S' })
  await add({ rrule: '  ', dtend: start + 5000 })
  expect(lastEvent()).toEqual({ address: EVENTS, ...common, dtend: start + 5000 })
  expect(rows.filter((row) => row.name === 'tsy')).toHaveLength(1)

  for (const id of ['', 'null', '12/..', '1 OR 1', -1]) await android.deleteEvent(id)
  expect(store.remove).not.toHaveBeenCalled()
  await android.deleteEvent(12)
  expect(store.remove.mock.calls).toEqual([[`${EVENTS}/12`]])

  // An event whose alarm can't be written is removed again.
  const { insert } = store
  store.insert = (address, row) => {
    if (address.endsWith('/reminders')) throw new Error('refused')
    return insert(address, row)
  }
  expect(await add({})).toBe(-1)
  expect(store.remove.mock.lastCall).toEqual([`${EVENTS}/${rows.length}`])

  store.hasPermission = () => false
  for (const [answer, refusal] of [
    [
      { deniedAlways: ['x'], deniedPresent: ['x'] },
      { data: -1, message: '权限被永久拒绝了' },
    ],
    [{ deniedPresent: ['x'] }, { data: 0, message: '权限被临时拒绝了' }],
    [{}, { data: 0, message: '日历权限未开启' }],
  ] as const) {
    store.requestPermission.mockResolvedValue(answer)
    await expect(android.getCalendarJurisdiction()).rejects.toEqual(refusal)
  }
  expect(await add({})).toBe(-1)
  setSwitch('{"calendarReminder":0}')
  store.requestPermission.mockClear()
  expect(await add({})).toBe(-1)
  expect(store.requestPermission).not.toHaveBeenCalled()
})
