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
 * Calendars look for new reminders only every few hours. While the app is open in a browser it rings
 * itself, also for what was written a minute ago.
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
    // Of several open pages one is heard.
    void new Notification(text, { tag: text, icon: '/static/logo.png' })
  } catch {
    unseenRings.value = [...unseenRings.value.filter((other) => other !== text), text]
  }
}

/** Since when nobody has asked for the reminders, while the server can't be reached or the phone sleeps over midnight. */
let unaskedSince = Infinity

/** Takes today's reminders up; called again, it starts from what the server has now. Those that were missed ring late. */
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

// Nobody hears what the last one wanted to be told, nor what was switched off.
for (const event of ['accountChanged', 'calendar-reminder-changed'] as const)
  events.on(event, () => {
    silence()
    unaskedSince = Infinity
    unseenRings.value = []
    void ringToday()
  })
