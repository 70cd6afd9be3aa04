import type { Habit, HabitLog } from '@model/books/habit'
import { momentOf } from '@model/day'
import { dayText } from '@model/dayText'
import { reactive } from 'vue'
import { clock } from '@/shell/clock'
import { ask, modal } from '@/shell/dialogs'
import { toast } from '@/shell/notice'
import { useTurns } from '@/use/useTurns'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import CheckInSheet, { type CheckInTexts } from './CheckInSheet.vue'

/** What the texts about a day's check-ins call it. */
export const dayName = (day: string) => (day === clock.today() ? '今日' : dayText(day))

/** A day may be checked in ahead, but not by a tap that took it for today. */
export const isMeant = async (day: string) =>
  day <= clock.today() || modal({ title: '提前打卡', text: `${dayText(day)}还没到，要提前打卡吗？`, confirm: '打卡' })

/**
 * Checks a habit in for a day, one step at a time. `logged` hears of each check-in that the server has kept. `isTick` where
 * only a day can be tapped that is still open.
 */
export function useCheckIn(logged: (log: HabitLog) => unknown, isTick = false) {
  const keyOf = (habit: Habit, day: string) => `${habit.id} ${day}`
  const underWay = reactive(new Set<string>())
  const { inTurn, isBusy } = useTurns<string>()

  async function send(habit: Habit, time: string, remark: string, requestId?: string) {
    const log = { viewItemId: habit.id, userId: habit.userId, remark, time, status: 1 as const }
    underWay.add(keyOf(habit, time))
    const reply = await $api.updateHabitLog({ ...log, isTick, requestId })
    const now = momentOf(clock.now())
    if (isDone(reply)) logged({ ...log, id: reply.data, createTime: now, updateTime: now, revision: reply.revision ?? 1 })
    underWay.delete(keyOf(habit, time))
    return reply
  }
  const isUnderWay = (habit: Habit, day: string) => underWay.has(keyOf(habit, day))

  return {
    isUnderWay,
    /** Whether a tap is to be passed over: the second of a double tap, or one that comes before the server has answered. */
    isTooSoon: (habit: Habit, day: string) => isUnderWay(habit, day) || isBusy(keyOf(habit, day)),
    /** `texts` are for the note that some habits ask for. */
    checkIn: (habit: Habit & { iconUrl: string }, day: string, texts: CheckInTexts) =>
      inTurn(keyOf(habit, day), async () => {
        if (habit.isLog)
          return void (await ask(CheckInSheet, {
            habit,
            day,
            texts,
            save: (note: string, requestId: string) => send(habit, day, note, requestId),
          }))
        const reply = await send(habit, day, '')
        if (!isDone(reply)) toast(reply.msg ? `打卡失败：${reply.msg}` : '打卡失败')
      }),
  }
}
