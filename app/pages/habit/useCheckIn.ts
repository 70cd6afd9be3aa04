import { type Habit, type HabitLog, goalOn } from '@model/books/habit'
import { momentOf } from '@model/day'
import { dayText } from '@model/dayText'
import { reactive } from 'vue'
import { clock } from '@/shell/clock'
import { ask, modal } from '@/shell/dialogs'
import { toast } from '@/shell/notice'
import { doubleTaps } from '@/use/useTurns'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import CheckInSheet, { type CheckInTexts } from './CheckInSheet.vue'

/** What texts about the check-ins of a day call that day. */
export const dayName = (day: string) => (day === clock.today() ? '今日' : dayText(day))

/** Asks before a check-in for a future day, in case the user thinks that it is today. */
export const isMeant = async (day: string) =>
  day <= clock.today() || modal({ title: '提前打卡', text: `${dayText(day)}还没到，要提前打卡吗？`, confirm: '打卡' })

/**
 * Checks in a habit for a day. `logged` gets each check-in that the server has stored. Set `isTick` if only days that are still
 * open can be tapped.
 */
export function useCheckIn(logged: (log: HabitLog) => unknown, isTick = false) {
  const keyOf = (habit: Habit, day: string) => `${habit.id} ${day}`
  const underWay = reactive(new Map<string, number>())
  const count = (habit: Habit, day: string) => underWay.get(keyOf(habit, day)) ?? 0
  const isDoubleTap = doubleTaps<string>()

  async function send(habit: Habit, time: string, remark: string, requestId?: string) {
    const log = { viewItemId: habit.id, userId: habit.userId, remark, time, status: 1 as const }
    underWay.set(keyOf(habit, time), count(habit, time) + 1)
    const reply = await $api.updateHabitLog({ ...log, isTick, requestId })
    const now = momentOf(clock.now())
    if (isDone(reply)) logged({ ...log, id: reply.data, createTime: now, updateTime: now, revision: reply.revision ?? 1 })
    underWay.set(keyOf(habit, time), count(habit, time) - 1)
    return reply
  }
  return {
    isUnderWay: (habit: Habit, day: string) => count(habit, day) > 0,
    /** Whether to ignore a tap, because it is the second half of a double tap, or because the goal will already be reached. */
    isTooMuch: (habit: Habit, day: string, logs = 0) =>
      isDoubleTap(keyOf(habit, day)) || (count(habit, day) > 0 && logs + count(habit, day) >= goalOn(habit, day)),
    /** For the `nth` time that day. `texts` is for the note that some habits ask for. */
    async checkIn(habit: Habit & { iconUrl: string }, day: string, nth: number, texts: CheckInTexts) {
      const sendNote = (remark: string, requestId?: string) => send(habit, day, remark, requestId)
      if (habit.isLog) return void (await ask(CheckInSheet, { habit, day, nth, texts, send: sendNote }))
      const reply = await sendNote('')
      if (!isDone(reply)) toast(reply.msg ? `打卡失败：${reply.msg}` : '打卡失败')
    },
  }
}
