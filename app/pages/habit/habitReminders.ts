import { type Habit, isHabitDue, repeatOf, savedToday } from '@model/books/habit'
import { commaList } from '@model/commaList'
import { nextDay, rrule } from '@model/repeat'
import { clock } from '@/shell/clock'
import { $api } from '@/utils/api'
import { type Reminded, type ReminderFields, type ReminderKind, removeWithReminders, saveWithReminders } from '@/utils/reminders'

const kind: ReminderKind = {
  prefix: 'habit:',
  title: 'Tessaly-习惯提醒',
  text: (name) => `宝子,要${name}了哦`,
  isHabit: true,
  alwaysDeleted: true,
}

type Ringing = Pick<Habit, 'userId' | 'name' | 'repeatType' | 'repeatTime' | 'warnTime'> & Partial<Habit>

/** A habit as its reminders see it. They begin on its next due day, so that an edit keeps an interval in step; an archived one has none. */
export function remindedOf(habit: Ringing): Reminded {
  const today = clock.today()
  const { userId, id, name, eventIds, repeatType, repeatTime, status } = habit
  const times = status ? [] : commaList(habit.warnTime)
  const saved = savedToday(habit, today)
  const day = nextDay(today, (day) => isHabitDue(saved, day)) ?? today
  const rules = [rrule(repeatOf(habit)).replace('WEEKLY;', 'WEEKLY;INTERVAL=1;')]
  return { kind, userId, id, name, eventIds, series: times.length ? [{ day, times, rules, repeatType, repeatTime }] : [] }
}

/** Archives a habit (1) or brings it back (0). Its reminders stop and begin again with that. */
export function setStatus(habit: Habit, status: Habit['status']) {
  const send = (fields?: ReminderFields) => $api.updateHabitStatus({ id: habit.id, status, ...fields })
  return habit.warnTime ? saveWithReminders(remindedOf({ ...habit, status }), send, remindedOf(habit)) : send()
}

/** The question and the request by which a habit goes, with its check-ins and reminders. */
export const removalOf = (habit: Habit) => ({
  ask: {
    title: '删除习惯',
    text: `「${habit.name}」的打卡记录和提醒也会一起删除，无法恢复。${habit.status ? '' : '想留下记录，可以改为归档。'}`,
    confirm: '删除',
  },
  run: () => removeWithReminders(remindedOf(habit), () => $api.deleteHabit({}, habit.id)),
})
