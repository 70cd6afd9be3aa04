/*
 * Plays days of reminders under fake time and compares what was notified with what is left to see
 * in the app. The mocks read shared variables such as `rings`, `connection` and `isAllowed`, so a
 * test changes the surroundings by assigning to them. `passTo` runs the timers up to a moment,
 * while `setTime` only moves the clock, as if the device had slept. `open` loads the modules
 * afresh but leaves `stored` as it is, like a reloaded page.
 */
import type { DayRing } from '@model/calendarEvent'
import { DAY_MINUTES, clockOf, readMoment } from '@model/day'
import { beforeEach, expect, test, vi } from 'vitest'

const DAY = '2026-03-14'

/** What the server has, and whether it can be reached. */
let rings: Record<string, DayRing[]>
let loads = 0
let connection: 'good' | 'refusing' | 'silent'
const replies = { good: () => ({ code: 200 }), refusing: () => ({ code: -1 }), silent: () => new Promise(() => {}) }
// `doMock` isn't hoisted and only affects later imports. That is why the modules under test are
// imported inside functions and not at the top.
vi.doMock('./api', () => ({
  $api: {
    async listDayRings({ day }: { day: string }) {
      loads++
      // The copy keeps later changes to `rings` from reaching a list that the app already holds. A
      // refused reply carries the list too, so only its code tells that it doesn't count.
      const data = [...(rings[day] ?? [])]
      return { ...((await replies[connection]()) as object), data }
    },
  },
}))
vi.doMock('./requset', () => ({ isDone: ({ code }: { code: number }) => code === 200 }))
vi.doMock('./ownCalendar', () => ({ ownCalendar: () => undefined }))

/** What has rung, and when: "08:59 吃药". */
let heard: string[]
let isAllowed: boolean
/**
 * `push` returns the new length, so the result is true if the notification was shown and false if
 * it isn't allowed.
 */
const show = async (text: string) => !!(isAllowed && heard.push(`${clockOf(new Date()).slice(0, 5)} ${text}`))
vi.doMock('@/shell/notifications', () => ({ notifications: { show } }))

const stored = new Map<string, string>()
let isFull: boolean
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem(key: string, text: string) {
    if (isFull) throw new Error('full')
    stored.set(key, text)
  },
  removeItem: (key: string) => stored.delete(key),
})
/**
 * Holds the listener that was last added to the document, whatever its event. Calling it stands
 * for that event.
 */
let shown: () => void
/** Another tab has stored something. */
let storedElsewhere: () => void
vi.stubGlobal('addEventListener', (_: string, hook: () => void) => (storedElsewhere = hook))
// Vue would use the page while it loads.
await import('vue')
vi.stubGlobal('document', {
  // This is a getter so that a test can replace it with `spyOn(document, 'hidden', 'get')`.
  get hidden() {
    return false
  },
  addEventListener: (_: string, hook: () => void) => (shown = hook),
})

/**
 * With a lead of 1 the event rings a minute early: 09:00 is heard at 08:59.
 */
const pill = (time: string): DayRing => ({ text: '吃药', time: `${time}:00`, lead: 1 })
const setTime = (time: string) => vi.setSystemTime(readMoment(time.includes(' ') ? time : `${DAY} ${time}`))
const passTo = async (time: string) => {
  // The target has to lie ahead of the fake clock. A time without a date is on `DAY`.
  const ms = +readMoment(time.includes(' ') ? time : `${DAY} ${time}`) - Date.now()
  await vi.advanceTimersByTimeAsync(ms)
}

/** Opens the app, or loads it again. The timers of the page before are gone. */
async function open() {
  const now = Date.now()
  // This also resets the clock.
  vi.clearAllTimers()
  vi.setSystemTime(now)
  vi.resetModules()
  const { ringToday } = await import('./ringing')
  void ringToday()
  // Advancing by nothing lets pending promises settle without moving the clock.
  await vi.advanceTimersByTimeAsync(0)
  return ringToday
}

beforeEach(() => {
  vi.restoreAllMocks()
  vi.useFakeTimers({ now: readMoment(`${DAY} 08:00`) })
  rings = { [DAY]: ['09:00', '13:00', '20:00'].map(pill) }
  connection = 'good'
  heard = []
  isAllowed = true
  isFull = false
  stored.clear()
  stored.set('tessaly:user', JSON.stringify({ id: 7 }))
})

/** What was missed is only shown in the app, with the time of its event. */
type Life = [what: string, live: () => Promise<unknown>, hears: string[], finds?: string[]]
const lives: Life[] = [
  ['a quiet day', () => passTo('23:00'), ['08:59 吃药', '12:59 吃药', '19:59 吃药']],
  [
    'the device sleeps over two of them',
    async () => {
      setTime('13:30')
      await passTo('14:00')
    },
    [],
    ['09:00 吃药', '13:00 吃药'],
  ],
  [
    'it sleeps for two minutes, and is shown again',
    async () => {
      await passTo('08:58')
      // The ring was due at 08:59. One minute late it is still notified, unlike those that the
      // device slept through for longer.
      setTime('09:00')
      shown()
      await passTo('09:01')
    },
    ['09:00 吃药'],
  ],
  [
    'it sleeps from one day to the next',
    async () => {
      rings['2026-03-15'] = [pill('07:00')]
      await passTo('19:00')
      heard = []
      setTime('2026-03-15 06:50')
      await passTo('2026-03-15 07:10')
    },
    ['06:59 吃药'],
    ['20:00 吃药'],
  ],
  [
    'another device ticks one, moves one and adds one',
    async () => {
      await passTo('08:30')
      rings[DAY] = [pill('13:10'), { text: '喝水', time: '15:00:00', lead: 0 }]
      await passTo('18:00')
    },
    ['13:09 吃药', '15:00 喝水'],
  ],
  [
    'another device adds one that is due almost at once',
    async () => {
      await passTo('08:30:10')
      // This was due at 08:30:00, ten seconds before it was added, and still has to ring within
      // that minute.
      rings[DAY]!.push({ text: '接电话', time: '08:31:00', lead: 1 })
      await passTo('08:40')
    },
    ['08:30 接电话'],
  ],
  [
    'another device ticks one while this one sleeps, and it wakes up before its connection does',
    async () => {
      await passTo('08:30')
      rings[DAY]!.splice(0, 1)
      connection = 'refusing'
      setTime('13:30')
      // This timer is fake too: the connection returns three seconds after waking. The ticked
      // 09:00 must not be reported as missed from the old list in the meantime.
      setTimeout(() => (connection = 'good'), 3000)
      shown()
      await passTo('14:00')
    },
    [],
    ['13:00 吃药'],
  ],
  [
    'it falls asleep while the list is being loaded',
    async () => {
      connection = 'silent'
      await passTo('08:30:02')
      rings[DAY]!.splice(0, 1)
      connection = 'good'
      setTime('13:30')
      await passTo('14:00')
    },
    [],
    ['13:00 吃药'],
  ],
  [
    'one is saved here for the next minute',
    async () => {
      await passTo('08:29:50')
      const ringToday = await open()
      await passTo('08:30:40')
      rings[DAY]!.push({ text: '开会', time: '08:31:00', lead: 1 })
      void ringToday()
      await passTo('08:40')
    },
    ['08:30 开会'],
  ],
  [
    'one is saved two minutes after its time',
    async () => {
      await passTo('08:34')
      // It was due at 08:31 and is saved at 08:34, so it is neither notified nor listed as missed.
      rings[DAY]!.push({ text: '开会', time: '08:32:00', lead: 1 })
      await passTo('08:40')
    },
    [],
  ],
  [
    'there is no connection in the tunnel, and then the list is the same',
    async () => {
      await passTo('08:50')
      connection = 'refusing'
      await passTo('13:30')
      connection = 'good'
      await passTo('14:00')
    },
    ['08:59 吃药', '12:59 吃药'],
  ],
  [
    'the server never answers',
    async () => {
      await passTo('08:50')
      connection = 'silent'
      await passTo('09:10')
    },
    ['08:59 吃药'],
  ],
  [
    'a night without a connection',
    async () => {
      rings['2026-03-15'] = [pill('07:00')]
      await passTo('22:00')
      heard = []
      connection = 'refusing'
      await passTo('2026-03-15 07:10')
    },
    ['06:59 吃药'],
  ],
  [
    'the app is loaded again, also without a connection',
    async () => {
      await passTo('09:10')
      connection = 'refusing'
      await open()
      setTime('13:20')
      await open()
      await passTo('14:00')
    },
    ['08:59 吃药'],
    ['13:00 吃药'],
  ],
  [
    'a new device in the evening',
    async () => {
      // Without the stored list nothing earlier counts as missed. In the next case the list is
      // kept, and 20:00 is found.
      stored.delete('tessaly:rings')
      setTime('21:00')
      await open()
      await passTo('22:00')
    },
    [],
  ],
  [
    'the app was closed in the morning, and is started in the evening',
    async () => {
      setTime('21:00')
      await open()
      await passTo('22:00')
    },
    [],
    ['20:00 吃药'],
  ],
  [
    'a second tab is open',
    async () => {
      // With the clearing switched off, the first page's timers go on beside the second's. Both
      // share the storage, and the ring may be heard only once.
      const clear = vi.spyOn(vi, 'clearAllTimers').mockReturnValue(vi)
      await open()
      clear.mockRestore()
      await passTo('10:00')
    },
    ['08:59 吃药'],
  ],
  [
    'the storage is full',
    async () => {
      await passTo('08:30')
      // From here on every write throws, yet 08:59 must ring exactly once.
      isFull = true
      await passTo('10:00')
    },
    ['08:59 吃药'],
  ],
  [
    'the clock was a day ahead',
    async () => {
      // What the app stores under the wrong date must not silence the rings once the clock is
      // right again.
      setTime('2026-03-15 08:00')
      await open()
      setTime('08:50')
      heard = []
      await passTo('09:10')
    },
    ['08:59 吃药'],
  ],
]
test.each(lives)('%s', async (_, live, hears, finds = []) => {
  await open()
  await live()
  expect(heard).toEqual(hears)
  // `open` resets the modules, so `unseenRings` has to be imported after it. An earlier import
  // would belong to the page before.
  const { unseenRings } = await import('@/shell/notice')
  expect(unseenRings.value.map(({ moment, text }) => `${moment.slice(11, 16)} ${text}`)).toEqual(finds)
})

test('a hidden app rings on time, and rarely asks the server', async () => {
  await open()
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  loads = 0
  await passTo('11:00')
  expect(heard).toEqual(['08:59 吃药'])
  // Three hours with fewer than 40 requests means more than four and a half minutes between them
  // on average.
  expect(loads).toBeLessThan(40)
  // Nobody looks at the app, so notifications are the only way to tell what was missed.
  setTime('13:30')
  await passTo('13:31')
  expect(heard).toEqual(['08:59 吃药', '13:30 吃药'])
})

test("it seldom writes to the storage, so that others needn't wait for the disk", async () => {
  await open()
  const writes = vi.spyOn(localStorage, 'setItem')
  await passTo('12:00')
  expect(writes.mock.calls.length).toBeLessThan(80)
})

test('what rings just before midnight is an event of the next day', async () => {
  isAllowed = false
  // The event is listed under `DAY` at 00:00 with a lead of -1439 minutes, so it rings 1439
  // minutes later, at 23:59. Its own moment is midnight of the next day.
  rings = { [DAY]: [{ text: '抢票', time: '00:00:00', lead: 1 - DAY_MINUTES }] }
  await open()
  await passTo('23:59:10')
  const { unseenRings } = await import('@/shell/notice')
  expect(unseenRings.value).toMatchObject([{ moment: '2026-03-15 00:00:00', at: +readMoment(`${DAY} 23:59`) }])
})

test('what was done, moved or deleted leaves the app, but nothing else does', async () => {
  // Without permission no notification is shown, so what has rung stays in `unseenRings`.
  isAllowed = false
  await open()
  await passTo('20:10')
  const { unseenRings } = await import('@/shell/notice')
  const left = () => unseenRings.value.map(({ moment }) => moment.slice(11, 16))
  rings[DAY]!.shift()
  // The refused reply already lacks the 09:00 event, but only a successful one may remove it from
  // the app.
  connection = 'refusing'
  await passTo('20:20')
  expect(left()).toEqual(['09:00', '13:00', '20:00'])
  connection = 'good'
  await passTo('2026-03-15 12:00')
  expect(left()).toEqual(['13:00', '20:00'])
  // While this tab loads its list, another one shows what was saved a moment ago.
  shown()
  const before = JSON.parse(stored.get('tessaly:rings')!)
  const at = +readMoment('2026-03-15 12:00')
  stored.set(
    'tessaly:rings',
    JSON.stringify({ ...before, unseen: [...before.unseen, { text: '开会', moment: '2026-03-15 12:00:00', at }] }),
  )
  // The hook is called by hand, because writing to the `stored` map raises no event.
  storedElsewhere()
  await vi.advanceTimersByTimeAsync(0)
  expect(left()).toEqual(['13:00', '20:00', '12:00'])
})

test("without notifications, what has rung stays in the app until it's closed, and the next account doesn't see it", async () => {
  isAllowed = false
  await open()
  await passTo('13:30')
  await open()
  const { unseenRings } = await import('@/shell/notice')
  expect(unseenRings.value).toMatchObject([{ moment: `${DAY} 09:00:00` }, { moment: `${DAY} 13:00:00` }])
  const rings = stored.get('tessaly:rings')!
  unseenRings.value = unseenRings.value.slice(1)
  // The text is read right after the assignment, so closing a ring has to be stored at once.
  // Otherwise both texts would be equal and the reopened app would show two rings again.
  const oneClosed = stored.get('tessaly:rings')!
  stored.set('tessaly:rings', rings)
  storedElsewhere()
  expect(unseenRings.value).toHaveLength(2)
  stored.set('tessaly:rings', oneClosed)
  await open()
  expect((await import('@/shell/notice')).unseenRings.value).toHaveLength(1)
  const { changeUser } = await import('@/shell/storage')
  // The list must be empty at once for the next account, and also after the reload below, so the
  // stored copy mustn't bring it back.
  changeUser()
  expect((await import('@/shell/notice')).unseenRings.value).toEqual([])
  await open()
  expect((await import('@/shell/notice')).unseenRings.value).toEqual([])
})
