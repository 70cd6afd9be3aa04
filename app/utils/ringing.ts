import { readMoment } from '@model/day'
import { clock } from '@/shell/clock'
import { whenReconnected } from '@/shell/connection'
import { events } from '@/shell/events'
import { unseenRings } from '@/shell/notice'
import { notifications } from '@/shell/notifications'
import { signedInUser } from '@/shell/storage'
import { latestOnly } from '@/use/latestOnly'
import { $api } from './api'
import { ownCalendar } from './ownCalendar'
import { isCalendarReminderEnabled } from './reminderSettings'
import { isDone, replyWith } from './requset'

/*
 * Calendars only look for new reminders every few hours. While the app is open in a browser, it therefore shows the reminders
 * itself, even those that were just saved.
 */

let waiting: ReturnType<typeof setTimeout>[] = []
const latest = latestOnly()
function silence() {
  waiting.forEach(clearTimeout)
  waiting = []
}

function ring(text: string) {
  try {
    if (!notifications.isOn()) throw new Error('not allowed')
    // If several pages are open, the tag keeps the user from getting the same notification more than once.
    void new Notification(text, { tag: text, icon: '/static/logo.png' })
  } catch {
    unseenRings.value = [...unseenRings.value.filter((other) => other !== text), text]
  }
}

/** The time since which reminders haven't been loaded, because the server can't be reached or the phone slept over midnight. */
let unaskedSince = Infinity

/**
 * Loads today's reminders and sets their timers. Another call replaces them with the reminders that the server has then. Missed
 * reminders ring late.
 */
export async function ringToday() {
  if (ownCalendar()) return
  const day = clock.today()
  unaskedSince = Math.min(unaskedSince, clock.now().getTime())
  const isWanted = signedInUser() && isCalendarReminderEnabled()
  const reply = await latest(isWanted ? $api.listDayRings({ day }) : Promise.resolve(replyWith([])))
  if (!reply || !isDone(reply)) return
  silence()
  const since = unaskedSince
  unaskedSince = Infinity
  const later = (work: () => void, at: number) => at > since && waiting.push(setTimeout(work, at - clock.now().getTime()))
  for (const { text, time, lead } of reply.data) later(() => ring(text), readMoment(`${day} ${time}`).getTime() - lead * 60_000)
  const dayEnd = readMoment(`${day} 23:59:59`).getTime()
  later(() => {
    unaskedSince = dayEnd
    void ringToday()
  }, dayEnd + 2000)
}
whenReconnected(() => unaskedSince < Infinity && void ringToday())

// The reminders of the previous account, and those that were switched off, must not ring any more.
for (const event of ['accountChanged', 'calendar-reminder-changed'] as const)
  events.on(event, () => {
    silence()
    unaskedSince = Infinity
    unseenRings.value = []
    void ringToday()
  })
