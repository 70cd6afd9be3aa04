import { type Plugins, plugin } from '@/shell/plugins'
import { system } from '@/shell/system'
import { isCalendarReminderEnabled } from './reminderSettings'

type Texts = readonly unknown[] | string | number | null | undefined
type Id = string | number | null

interface Rule {
  warnTimeArr: Texts
  repeatType?: number | string
  repeatTime?: number | string | null
}
interface HabitEvents extends Rule {
  habitId?: Id
  name?: string
}
interface ReminderEvents extends Rule {
  eventKey?: string
  title?: string
  subtitle?: string
  name?: string
  startDate?: string
  endDate?: string
  durationMinutes?: number
}
interface Deletion {
  habitId?: Id
  eventKey?: string
  title?: string
  name?: string
  oldName?: string
}
interface Reply {
  code: number | string
  msg?: string
  eventIds?: Texts
}

/** Converts a list, or a text with commas, to a list of texts without empty ones. */
export function listOf(texts: Texts): string[] {
  if (Array.isArray(texts)) return texts.filter((text) => text !== null && text !== undefined && text !== '').map(String)
  return String(texts ?? '')
    .split(',')
    .map((text) => text.trim())
    .filter(Boolean)
}

let loaded: Plugins['TimelineWidget'] | undefined

/** Calls the installed app. Rejects with {code, msg}, also if the plug-in refuses. */
function call(method: string, data: object): Promise<Reply> {
  if (system.platform !== 'ios' && system.platform !== 'mac') return Promise.resolve({ code: 0, eventIds: [] })
  try {
    loaded ??= plugin('TimelineWidget')
  } catch (error) {
    console.warn('[iosCalendar] plugin not available:', error)
  }
  const run = loaded?.[method]
  // A refusal is the plug-in's answer, not an exception of ours.
  // oxlint-disable-next-line prefer-promise-reject-errors
  if (!run) return Promise.reject({ code: -10, msg: 'iOS日历插件不可用' })
  return new Promise((done, fail) => {
    run(data, (answer) => {
      const reply = answer as Reply | undefined
      console.log('[iosCalendar]', method, reply?.code)
      if (reply && Number(reply.code) === 0) done(reply)
      else fail(reply ?? { code: -11, msg: 'iOS日历操作失败' })
    })
  })
}

async function add({ warnTimeArr, repeatType, repeatTime }: Rule, texts: object): Promise<string[]> {
  const times = listOf(warnTimeArr)
  if (!isCalendarReminderEnabled() || !times.length) return []
  const rule = { times, repeatType: Number(repeatType ?? 0), repeatTime: String(repeatTime ?? '') }
  const reply = await call('addHabitCalendarEvents', { notes: '', reminderMinutes: 1, ...texts, ...rule })
  return listOf(reply.eventIds)
}

/** Adds the events of a habit. Returns their ids. */
export const addHabitEvents = ({ habitId, name = '', ...rule }: HabitEvents) =>
  add(rule, { title: 'Tessaly-习惯提醒', subtitle: `宝子,要${name}了哦`, habitId: habitId ?? '', durationMinutes: 60 })

/** Adds the events of any other record. Returns their ids. */
export const addReminderEvents = (events: ReminderEvents) =>
  add(events, {
    title: events.title || 'Tessaly-提醒',
    subtitle: events.subtitle || `宝子，${events.name ?? ''}到了`,
    eventKey: events.eventKey || '',
    startDate: events.startDate || '',
    endDate: events.endDate || '',
    durationMinutes: events.durationMinutes || 60,
  })

/** Deletes events even if reminders are switched off. A title alone doesn't identify an event, because all records of a kind share it. */
export async function deleteEvents(ids: Texts, { habitId, eventKey, title, name, oldName }: Deletion = {}): Promise<object> {
  const eventIds = listOf(ids)
  if (!eventIds.length && !habitId && !eventKey && !name && !oldName) return { code: 0, deleted: [], missing: [], failed: [] }
  return call('deleteCalendarEvents', {
    eventIds,
    habitId: habitId || '',
    eventKey: eventKey || '',
    title: title || '',
    name: name || '',
    oldName: oldName || '',
  })
}
