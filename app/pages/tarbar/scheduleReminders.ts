import { addDays } from '@model/day'
import { nextDay, occursOn } from '@model/repeat'
import {
  DAY_GONE,
  type Planned,
  type Schedule,
  type Scope,
  type Version,
  changed,
  editIn,
  occurrenceOn,
  schedule as scheduleKind,
  scheduleRepeat,
  without,
} from '@model/books/tarbar/schedule'
import type { Save } from '@model/kinds'
import { clock } from '@/shell/clock'
import { hideLoading, toast } from '@/shell/notice'
import { $api, withoutReminders } from '@/utils/api'
import { deviceCalendar } from '@/utils/deviceCalendar'
import { type Series, remindersOf } from '@/utils/reminders'
import { isDone } from '@/utils/requset'
import { ringToday } from '@/utils/ringing'

/*
 * Schedules ring a minute before they begin. In a calendar a single day can't differ from its series. So a schedule with such
 * days is written as several series around them.
 */

const FOREVER = '9999-12-31'
const earlier = (a: string, b: string) => (a < b ? a : b)
const later = (a: string, b: string) => (a > b ? a : b)

function seriesOf(version: Version, day: string, last: string): Series {
  const { name, startTime, duration, repeatType } = version
  return {
    name,
    day,
    times: [startTime || '00:00'],
    repeat: scheduleRepeat(version),
    until: repeatType === 0 || last === FOREVER ? '' : last,
    minutes: duration || 60,
  }
}

/** When the schedule rings. If some of its days or times differ, this begins with today. */
export function ringsOf(plan: Planned, today: string): Series[] {
  if (!plan.history) return [seriesOf(plan, plan.startDate, plan.endDate || FOREVER)]
  const { removed = [], versions = [{ ...plan, from: '' }], days = {} } = plan.history
  const gaps = [...removed, ...Object.keys(days), FOREVER].filter((day) => day >= today).sort()

  const stretches = versions.flatMap((version, i) => {
    const next = versions[i + 1]
    const end = earlier(version.repeatType === 0 ? FOREVER : version.endDate || FOREVER, next ? addDays(next.from, -1) : FOREVER)
    let from = later(version.startDate, later(version.from, today))
    return gaps.flatMap((gap) => {
      const last = earlier(end, gap === FOREVER ? gap : addDays(gap, -1))
      const first = nextDay(from, (day) => occursOn(scheduleRepeat(version), day, version.startDate, version.endDate), last)
      from = later(from, gap === FOREVER ? gap : addDays(gap, 1))
      return first ? [seriesOf(version, first, last)] : []
    })
  })
  const single = Object.keys(days)
    .filter((day) => day >= today)
    .flatMap((day) => {
      const shown = occurrenceOn(plan, day)
      return shown ? [seriesOf({ ...shown, repeatType: 0 }, day, day)] : []
    })
  return [...stretches, ...single]
}

const reminders = remindersOf(scheduleKind, {
  prefix: 'timeline:',
  title: 'Tessaly-日程提醒',
  text: (name) => `宝子，${name}开始了`,
  strict: ['desktop', 'ios'],
  ringsOf: (schedule: Planned) => ringsOf(schedule, clock.today()),
})

const changes = {
  one: withoutReminders.appUpdateOneSchedule,
  future: withoutReminders.appUpdateFutureSchedule,
  all: withoutReminders.updateSchedule,
}

/**
 * Saves a new schedule, or changes a `stored` one for the day `time`, for that day and all later ones, or for all days. Returns
 * the reply. Undefined if the day no longer exists or the calendar has refused. The user then already knows.
 */
export function saveSchedule(body: Save<'schedule'> & { time: string }, next: object, scope: Scope, stored?: Schedule) {
  if (!stored) return reminders.save(next as Schedule, body, undefined, withoutReminders.appAddSchedule)
  const plan = changed(stored, scope, body.time, editIn(body))
  if (plan) return reminders.save({ ...stored, ...plan }, body, stored, changes[scope])
  hideLoading()
  toast(DAY_GONE)
  return Promise.resolve(undefined)
}

/** Deletes the day `time` (0), that day and all later ones (1), or the whole schedule (2). `id` is the log of the day. */
export async function deleteSchedule(request: { type: 0 | 1 | 2; scheduleId: number; time?: string; id?: number }) {
  const { type, scheduleId, time = '' } = request
  const stored = await $api.getScheduleAppDetail({ id: scheduleId })
  if (!isDone(stored)) return stored
  const left = type === 2 ? undefined : without(stored.data, time, type === 1)
  return left
    ? reminders.save({ ...stored.data, ...left }, request, stored.data, withoutReminders.deleteSchedule)
    : reminders.remove(stored.data, () => withoutReminders.deleteSchedule(request))
}

/** Copies the schedules of a day that don't repeat. The server copies their reminders, but can't add them to the phone's calendar. */
export async function copyDay(fromDay: string, toDay: string) {
  const reply = await withoutReminders.copyScheduleCopy({ fromDay, toDay })
  if (!isDone(reply)) return reply
  for (const id of deviceCalendar() ? reply.data : []) {
    const copied = await $api.getScheduleAppDetail({ id })
    if (isDone(copied)) await reminders.save(copied.data, { id }, undefined, withoutReminders.updateSchedule)
  }
  void ringToday()
  return reply
}
