import type { DayHabit, Habit, HabitLog } from '@model/books/habit'
import { momentOf } from '@model/day'
import { reactive } from 'vue'
import { clock } from '@/shell/clock'
import { ask } from '@/shell/dialogs'
import { toast } from '@/shell/notice'
import { useTurns } from '@/use/useTurns'
import { $api } from '@/utils/api'
import { named } from '@/use/older'
import { isDone } from '@/utils/requset'
import CheckInSheet, { type CheckInTexts } from './CheckInSheet.vue'

/**
 * Checks a habit in for a day, one step at a time. `logged` hears of each check-in that the server has kept. `isTick` where
 * only a day can be tapped that is still open.
 */
export function useCheckIn(logged: (log: HabitLog) => unknown, isTick = false) {
  const keyOf = (habit: Habit, day: string) => `${habit.id} ${day}`
  const underWay = reactive(new Set<string>())
  const { inTurn, isBusy } = useTurns<string>()

  async function send(habit: Habit & Partial<Pick<DayHabit, 'habitLogs'>>, time: string, remark: string, sheet?: object) {
    const log = { viewItemId: habit.id, userId: habit.userId, remark, time, status: 1 as const }
    underWay.add(keyOf(habit, time))
    // With the newest one that is seen here: once the list shows what became of a lost tap, another tap is one more.
    const reply = await $api.updateHabitLog({ ...log, isTick, id: habit.habitLogs?.[0]?.id, ...(sheet && named(sheet)) })
    const now = momentOf(clock.now())
    if (isDone(reply)) logged({ ...log, id: reply.data, createTime: now, updateTime: now })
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
          return void (await ask(CheckInSheet, { habit, texts, save: (note: string, sheet: object) => send(habit, day, note, sheet) }))
        const reply = await send(habit, day, '')
        if (!isDone(reply)) toast(reply.msg ? `打卡失败：${reply.msg}` : '打卡失败')
      }),
  }
}
