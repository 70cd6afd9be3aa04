import { type Habit, habit as habitKind, isHabitDue, repeatOf, savedToday } from '@model/books/habit'
import { commaList } from '@model/commaList'
import { nextDay } from '@model/repeat'
import { clock } from '@/shell/clock'
import { withoutReminders } from '@/utils/api'
import { type Series, remindersOf } from '@/utils/reminders'

type Ringing = Pick<Habit, 'userId' | 'name' | 'repeatType' | 'repeatTime' | 'warnTime'> & Partial<Habit>

/** The next day on which the habit is due if it is saved now. */
export function nextDue(habit: Parameters<typeof savedToday>[0]): string {
  const today = clock.today()
  const saved = savedToday(habit, today)
  return nextDay(today, (day) => isHabitDue(saved, day)) ?? today
}

/** A habit rings from its next due day on, so that an interval isn't shifted by an edit. */
export function ringsOf(habit: Ringing): Series[] {
  const times = commaList(habit.warnTime)
  return times.length ? [{ day: nextDue(habit), times, repeat: repeatOf(habit) }] : []
}

export const reminders = remindersOf(habitKind, {
  title: 'Tessaly-习惯提醒',
  text: (name) => `宝子,要${name}了哦`,
  isHabit: true,
  hasHabitCodes: true,
  alwaysDeleted: true,
  ringsOf,
})

/** Archives a habit (1) or restores it (0). Its reminders stop or start again. */
export function setStatus(habit: Habit, status: Habit['status']) {
  const change = { id: habit.id, status }
  const send = withoutReminders.updateHabitStatus
  return habit.warnTime ? reminders.save({ ...habit, status }, change, habit, send) : send(change)
}

/** The question and the request that delete a habit together with its check-ins and reminders. */
export const removalOf = (habit: Habit) => ({
  ask: {
    title: '删除习惯',
    text: `「${habit.name}」的打卡记录和提醒也会一起删除，无法恢复。${habit.status ? '' : '想留下记录，可以改为归档。'}`,
    confirm: '删除',
  },
  run: () => reminders.remove(habit),
})
