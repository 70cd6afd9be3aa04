import { DAY_MINUTES, addDays, dayOf, daysIn, readMoment } from '@model/day'
import { timeTitle } from '@model/dayText'
import { watch } from 'vue'
import { clock } from '@/shell/clock'
import { events } from '@/shell/events'
import type { Ring, Rings } from '@/shell/keys'
import { unseenRings } from '@/shell/notice'
import { notifications } from '@/shell/notifications'
import { signedInUser, storage } from '@/shell/storage'
import { $api } from './api'
import { ownCalendar } from './ownCalendar'
import { isCalendarReminderEnabled } from './reminderSettings'
import { isDone } from './requset'

/*
 * Calendars only look for new reminders every few hours. While the app is open in a browser, it therefore shows the reminders
 * itself.
 *
 * Timers stand still while a device sleeps, and other devices change what rings. So nothing is planned ahead: at least every half
 * minute, and whenever the app is shown again, it looks at the clock, and rings what has become due since and still holds.
 */

const MINUTE = 60_000
const HALF_MINUTE = MINUTE / 2
const HALF_DAY = (DAY_MINUTES / 2) * MINUTE
/**
 * The list is loaded again at every look, and always before anything rings. While nobody sees the app, it is only loaded this
 * often otherwise, which spares the battery and the server.
 */
const HIDDEN_LIST_AGE = 5 * MINUTE
/** If loading takes longer, the last list counts. */
const PATIENCE = 5000
/** A device that has just woken up has no connection for a few seconds. */
const PAUSE = 1000
/**
 * How often the time of the last look is stored if nothing else has changed. Browsers only write their storage to the disk once a
 * minute on average. If it changed at every look, a draft or a setting would also have to wait, and be lost if the phone drops the
 * app.
 */
const STORED_EVERY = 5 * MINUTE
/** How far a new start looks back. In the evening it must not ring the whole day. */
const BACK_AT_START = 4 * 60 * MINUTE

const startedAt = +clock.now()
let askedAt = 0
let soon: ReturnType<typeof setTimeout> | undefined

/** The user for whom this page rings. Undefined if nobody is signed in, or if reminders are off or ring elsewhere. */
const listener = () => (ownCalendar() || !isCalendarReminderEnabled() ? undefined : signedInUser()?.id)

/** Only used while the storage is full. */
let unstored: Rings | undefined
/** The `since` of this page's last look. The stored one may be older by `STORED_EVERY`. */
let latestSince = 0
/** All tabs share what is stored, so that only one of them rings. */
function known(): Rings {
  const rings = unstored ?? storage.getSync('rings') ?? { since: +clock.now() - MINUTE, list: [], rung: [], unseen: [] }
  return { ...rings, since: Math.max(rings.since, latestSince) }
}
function keep(rings: Rings) {
  unstored = undefined
  latestSince = rings.since
  const stored = storage.getSync('rings')
  const isSame = stored && JSON.stringify({ ...rings, since: 0 }) === JSON.stringify({ ...stored, since: 0 })
  if (isSame && Math.abs(rings.since - stored.since) < STORED_EVERY) return
  try {
    storage.setSync('rings', rings)
  } catch {
    unstored = rings
  }
}

/** The time since which reminders are still news. The device's clock may have been wrong. */
function newsSince({ since }: Rings): number {
  const now = +clock.now()
  return Math.min(Math.max(since, startedAt - BACK_AT_START, now - HALF_DAY), now - MINUTE)
}
const isSame = (one: Ring) => (other: Ring) => one.at === other.at && one.text === other.text
function dueOf(rings: Rings): Ring[] {
  const since = newsSince(rings)
  const due = rings.list.filter((ring) => ring.at > since && ring.at <= +clock.now() && !rings.rung.some(isSame(ring)))
  return due.sort((one, other) => one.at - other.at)
}

/**
 * Loads what rings from then on, and half a day ahead, for a night without a connection. Also loads the days of what the user
 * hasn't closed yet. Undefined if that fails.
 */
async function load(): Promise<Ring[] | undefined> {
  const user = listener()
  const ahead = daysIn({ from: dayOf(new Date(newsSince(known()))), to: dayOf(new Date(+clock.now() + HALF_DAY)) })
  const days = [...new Set([...known().unseen.map(({ at }) => dayOf(new Date(at))), ...ahead])]
  const replies = await Promise.all(days.map((day) => $api.listDayRings({ day })))
  // Somebody else may have signed in since.
  if (!replies.every(isDone) || listener() !== user) return undefined
  return replies.flatMap(({ data }, i) =>
    data.map(({ text, time, lead }) => {
      const at = +readMoment(`${days[i]} ${time}`) - lead * MINUTE
      // What rings just before midnight begins on the next day.
      return { text, moment: `${lead < 0 ? addDays(days[i]!, 1) : days[i]} ${time}`, at }
    }),
  )
}

async function show(ring: Ring) {
  // Whoever opens the app in the morning would get all notifications of the night at once.
  const isMissed = !document.hidden && +clock.now() - ring.at > 2 * MINUTE
  // If two tabs ring at the same moment, the tag keeps the user from getting the same notification twice.
  const options = { body: timeTitle(ring.moment, clock.today()), tag: `${ring.at} ${ring.text}`, icon: '/static/logo.png' }
  if (!isMissed && (await notifications.show(ring.text, options))) return
  // Those of earlier days make room, or a week of them would cover the screen.
  unseenRings.value = [...unseenRings.value.filter(({ at }) => at > ring.at - 2 * HALF_DAY), ring]
}

/** Rings what is due by the new list, or by the last one. Nothing in here waits, so that no other tab comes in between. */
function ringBy(loaded?: { list: Ring[]; askedAt: number; unseen: Ring[] }) {
  const before = known()
  // What was done, moved or deleted. Another tab may have shown something since that this list doesn't have yet. `at` isn't
  // compared, because it changes with the time zone.
  const isGone = (ring: Ring) =>
    loaded?.unseen.some(isSame(ring)) && !loaded.list.some(({ moment, text }) => moment === ring.moment && text === ring.text)
  const rings = { ...before, list: loaded?.list ?? before.list, unseen: before.unseen.filter((ring) => !isGone(ring)) }
  const due = dueOf(rings)
  const now = +clock.now()
  // Most reminders ring a minute before the start. So one that was saved in that minute is already due.
  const since = loaded ? loaded.askedAt - MINUTE : before.since
  keep({ ...rings, since, rung: [...before.rung, ...due].filter(({ at }) => at > now - HALF_DAY) })
  showUnseen()
  for (const ring of due) void show(ring)

  clearTimeout(soon)
  const next = Math.min(...rings.list.map(({ at }) => (at > now ? at : Infinity)))
  if (next - now < HALF_MINUTE) soon = setTimeout(look, next - now)
}

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))

async function look() {
  if (!listener()) return
  const now = +clock.now()
  const { unseen } = known()
  const passed = () => Math.abs(+clock.now() - now)
  async function ringByNewList() {
    let list = await load()
    while (!list && dueOf(known()).length && passed() < PATIENCE) {
      await wait(PAUSE)
      list = await load()
    }
    // If the device has slept in the meantime, this list is as old as the last one.
    if (list && passed() < MINUTE) ringBy({ list, askedAt: now, unseen })
  }
  if (!document.hidden || Math.abs(now - askedAt) >= HIDDEN_LIST_AGE || dueOf(known()).length) {
    askedAt = now
    await Promise.race([ringByNewList(), wait(PATIENCE)])
    if (passed() >= MINUTE) return look()
  }
  ringBy()
}

/** Call this when the reminders may have changed, so that the list is loaded at once. */
export function ringToday() {
  askedAt = 0
  return look()
}

setInterval(look, HALF_MINUTE)
const isStored = () => JSON.stringify(known().unseen) === JSON.stringify(unseenRings.value)
const showUnseen = () => void (isStored() || (unseenRings.value = known().unseen))
watch(unseenRings, (unseen) => isStored() || keep({ ...known(), unseen }), { flush: 'sync' })
// The tab that rings may be one that the user doesn't see.
addEventListener('storage', showUnseen)
document.addEventListener('visibilitychange', () => {
  if (!document.hidden) void look()
})

// The reminders of the previous account, and those that were switched off, must not ring any more.
for (const event of ['accountChanged', 'calendar-reminder-changed'] as const)
  events.on(event, () => {
    unseenRings.value = []
    unstored = undefined
    storage.removeSync('rings')
    void ringToday()
  })
