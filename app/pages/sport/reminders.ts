import { weekday } from '@model/day'
import { DAY_CODES, nextDay } from '@model/repeat'
import { type Shaped, is } from '@model/shape'
import { clock } from '@/shell/clock'
import { modal } from '@/shell/dialogs'
import { hideLoading } from '@/shell/notice'
import { signedInUser } from '@/shell/storage'
import { keptOnPhone } from '@/use/keptOnPhone'
import { $api } from '@/utils/api'
import { openDoor } from '@/utils/calendarDoors'
import { type Reminded, type ReminderFields, type ReminderKind, removeWithReminders, saveWithReminders } from '@/utils/reminders'
import { isCalendarReminderEnabled } from '@/utils/reminderSettings'
import { type Envelope, isDone } from '@/utils/requset'

const reminder = is.object({
  /** The moment of its first save. */
  id: is.number(0, Infinity),
  title: is.text(),
  time: is.clock,
  /** 0 Sunday. */
  days: is.list(is.whole(0, 6)),
  eventIds: is.text(),
})
export type Reminder = Shaped<typeof reminder>

const useKept = keptOnPhone<Reminder[]>('sport_reminders', [], { isSound: is.list(reminder) })

const kind: ReminderKind = {
  prefix: 'sport-reminder-',
  title: 'Tessaly-运动提醒',
  text: (title) => title,
  strict: ['desktop', 'ios', 'android'],
  alwaysDeleted: true,
}

function remindedOf({ id, title, time, days, eventIds }: Reminder): Reminded {
  const key = kind.prefix + id
  const rules = [`FREQ=WEEKLY;INTERVAL=1;WKST=SU;BYDAY=${days.map((day) => DAY_CODES[day])}`]
  // A calendar rings on an event's first day, whatever its rule says.
  const day = nextDay(clock.today(), (date) => days.includes(weekday(date))) ?? ''
  const series = [{ day, times: [time], rules, repeatType: 0, repeatTime: days.join() }]
  return { kind, key, id: key, userId: '', name: title, eventIds, series }
}

export function calendarTip() {
  if (!isCalendarReminderEnabled()) return '系统日历提醒已关闭，当前设置只保存在Tessaly中。'
  if (openDoor()) return '保存后会写入系统日历，并按选择的星期重复提醒；需要允许日历权限。'
  if (signedInUser()) return '保存后按选择的星期重复提醒。在“同步本地日历”里订阅提醒日历，不打开应用也会响。'
  return '当前环境不能写入系统日历，提醒仅保存在本机 App 数据中。'
}

const outcome = (isKept: boolean): Envelope<unknown> => ({ code: isKept ? 200 : 500, msg: '', data: undefined })

/** Where no calendar can be written, the account's feed carries the events. */
const tellFeed = async (fields: ReminderFields) =>
  !openDoor() && signedInUser() ? $api.updateCalendarEvent({ ...fields, id: undefined }) : outcome(true)

/** The list, and the ways to change it together with the calendar. They answer nothing when the user knows why not. */
export function useReminders() {
  const page = useKept()

  async function keep(next: Reminder) {
    const before = page.data.value.find(({ id }) => id === next.id)
    let isRefused = false
    const send = async ({ eventIds, calendarEvents }: ReminderFields) => {
      // A phone without the permission writes nothing, and doesn't say so.
      isRefused = eventIds === '' && isCalendarReminderEnabled()
      const reply = isRefused ? outcome(false) : await tellFeed({ calendarEvents })
      if (!isDone(reply)) return reply
      const kept = { ...next, eventIds: eventIds ?? '' }
      return outcome(await page.change((list) => (before ? list.map((one) => (one.id === kept.id ? kept : one)) : [...list, kept])))
    }
    const reply = await saveWithReminders(remindedOf(next), send, before && remindedOf(before))
    if (!isRefused) return reply
    hideLoading()
    await modal({ title: '日历提醒设置失败', text: '系统日历写入失败，请检查日历权限', cancel: '' })
  }

  function remove(gone: Reminder) {
    const reminded = remindedOf(gone)
    return removeWithReminders(reminded, async () => {
      const reply = await tellFeed({ calendarEvents: { id: reminded.id, events: [] } })
      return isDone(reply) ? outcome(await page.change((list) => list.filter(({ id }) => id !== gone.id))) : reply
    })
  }

  return { page, keep, remove }
}
