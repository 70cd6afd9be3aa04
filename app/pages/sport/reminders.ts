import type { CalendarEvent } from '@model/calendarEvent'
import { weekday } from '@model/day'
import { DAY_CODES, nextDay } from '@model/repeat'
import { type Shaped, is } from '@model/shape'
import { computed, watch } from 'vue'
import { clock } from '@/shell/clock'
import { modal } from '@/shell/dialogs'
import { hideLoading } from '@/shell/notice'
import { signedInUser } from '@/shell/storage'
import { definePhoneStore } from '@/use/definePhoneStore'
import { type Page, useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { deviceCalendar } from '@/utils/deviceCalendar'
import { type Reminded, type ReminderFields, type ReminderKind, removeWithReminders, saveWithReminders } from '@/utils/reminders'
import { isCalendarReminderEnabled } from '@/utils/reminderSettings'
import { type Envelope, isDone } from '@/utils/requset'

/*
 * On a phone, reminders ring from its own calendar, so the list is also stored there. In a browser they ring through the
 * account's feed. There the list consists of the account's events, whichever device has added them.
 */

const reminder = is.object({
  /** The time at which it was first saved. */
  id: is.number(0, Infinity),
  title: is.text(),
  time: is.clock,
  /** 0 is Sunday. */
  days: is.list(is.whole(0, 6)),
  eventIds: is.text(),
  /** The account that it belongs to, if several use the same browser. */
  owner: is.optional(is.text()),
})
export type Reminder = Shaped<typeof reminder>

const useKept = definePhoneStore<Reminder[]>('sport_reminders', [], { passing: true, isSound: is.list(reminder) })

const kind: ReminderKind = {
  kind: 'calendarEvent',
  prefix: 'sport-reminder-',
  title: 'Tessaly-运动提醒',
  text: (title) => title,
  strict: ['desktop', 'ios', 'android'],
  alwaysDeleted: true,
  hasHabitCodes: true,
}

function remindedOf({ id, title, time, days, eventIds }: Reminder): Reminded {
  const key = kind.prefix + id
  // A calendar always rings on the first day of an event, even if the rule doesn't include it.
  const day = nextDay(clock.today(), (date) => days.includes(weekday(date))) ?? ''
  return { kind, key, id: key, userId: '', name: title, eventIds, series: [{ day, times: [time], repeat: { each: 'week', days } }] }
}

/** Turns an event of the account back into a reminder. The result is empty if it belongs to another book. */
function reminderOf({ recordId, body, startTime, rrule }: CalendarEvent): Reminder[] {
  if (!recordId.startsWith(kind.prefix)) return []
  const days = /BYDAY=([A-Z,]+)/.exec(rrule)?.[1]!.split(',') ?? []
  return [
    {
      id: Number(recordId.slice(kind.prefix.length)),
      title: body,
      time: startTime.slice(11, 16),
      days: days.map((day) => DAY_CODES.indexOf(day)).sort(),
      eventIds: '',
    },
  ]
}

export function calendarTip() {
  if (!isCalendarReminderEnabled()) return '系统日历提醒已关闭，当前设置只保存在Tessaly中。'
  if (deviceCalendar()) return '保存后会写入系统日历，并按选择的星期重复提醒；需要允许日历权限。'
  if (signedInUser()) return '保存后按选择的星期重复提醒。在“同步本地日历”里订阅提醒日历，不打开应用也会响。'
  return '当前环境不能写入系统日历，提醒仅保存在本机 App 数据中。'
}

const shownOf = ({ title, time, days }: Reminder) => JSON.stringify([title, time, days])
const outcome = (isKept: boolean): Envelope<unknown> => ({ code: isKept ? 200 : 500, msg: '', data: undefined })

/**
 * The list, and the functions that change it together with the calendar. They return undefined if they fail and the user already
 * knows why.
 */
export function useReminders() {
  const kept = useKept()
  const isOnPhone = !!deviceCalendar()
  const owner = signedInUser() && String(signedInUser()!.id)
  const account = owner ? useUserPage(() => $api.listCalendarEvent({ recordKind: 'calendarEvent' })) : undefined

  const inFeed = computed(() => (account?.data.value ?? []).flatMap(reminderOf))
  const isIn = (list: readonly Reminder[], { id }: Pick<Reminder, 'id'>) => list.some((one) => one.id === id)
  const list = computed(() => {
    const here = kept.data.value.filter((one) => !one.owner || one.owner === owner)
    const [first, second] = isOnPhone ? [here, inFeed.value] : [inFeed.value, here]
    return [...first, ...second.filter((one) => !isIn(first, one))].sort((a, b) => a.id - b.id)
  })
  const drop = async (gone: readonly Reminder[]) =>
    !kept.data.value.some((one) => isIn(gone, one)) || kept.change((list) => list.filter((one) => !isIn(gone, one)))
  // Earlier versions have left copies in the browser, which the next account would also see.
  if (!isOnPhone) watch([inFeed, kept.data], ([inFeed]) => void drop(inFeed))

  const shown = computed(() => (kept.state.value === 'ready' && !isOnPhone && account) || kept)
  const page: Page = {
    state: computed(() => shown.value.state.value),
    message: computed(() => shown.value.message.value),
    retry: () => Promise.all([kept.retry(), account?.retry()]),
    reload: () => Promise.all([kept.reload(), account?.reload()]),
  }

  /** Updates the account if the reminder rings through the feed, or has done so until now. */
  async function saveToAccount(reminder: Reminder, events: Partial<CalendarEvent>[]) {
    if (!owner || (!events.length && !isIn(inFeed.value, reminder))) return outcome(true)
    const fields: ReminderFields = { calendarEvents: { kind: kind.kind, id: remindedOf(reminder).id, events } }
    const reply = await $api.updateCalendarEvent({ ...fields, id: undefined })
    if (isDone(reply)) await account!.reload()
    return reply
  }

  /** If the reminder has changed since the form was filled from it, the reply is the current one, as for any other record. */
  async function keep(next: Reminder, filledFrom?: Reminder): Promise<Envelope<unknown> | undefined> {
    if (filledFrom) await account?.refresh('')
    const before = list.value.find(({ id }) => id === next.id)
    if (before && filledFrom && shownOf(before) !== shownOf(filledFrom)) return { code: 409, msg: '', data: before }
    let isRefused = false
    const send = async (fields: ReminderFields) => {
      // Without the permission a phone adds nothing, and doesn't report that.
      isRefused = fields.eventIds === '' && isCalendarReminderEnabled()
      // If reminders are switched off here, it still rings on other devices.
      const events = isCalendarReminderEnabled() || isIn(inFeed.value, next) ? (fields.calendarEvents?.events ?? []) : []
      const reply = isRefused ? outcome(false) : await saveToAccount(next, events)
      if (!isDone(reply)) return reply
      if (owner && events.length) return outcome(await drop([next]))
      const here = { ...next, eventIds: fields.eventIds ?? '', ...(owner && !isOnPhone && { owner }) }
      return outcome(
        await kept.change((list) => (isIn(list, here) ? list.map((one) => (one.id === here.id ? here : one)) : [...list, here])),
      )
    }
    const reply = await saveWithReminders(remindedOf(next), send, before && remindedOf(before))
    if (!isRefused) return reply
    hideLoading()
    await modal({ title: '日历提醒设置失败', text: '系统日历写入失败，请检查日历权限', cancel: '' })
  }

  function remove(gone: Reminder) {
    const reminded = remindedOf(gone)
    return removeWithReminders(reminded, async () => {
      const reply = await saveToAccount(gone, [])
      return isDone(reply) ? outcome(await drop([gone])) : reply
    })
  }

  return { list, page, keep, remove }
}
