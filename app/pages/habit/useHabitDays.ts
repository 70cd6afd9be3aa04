import type { DayHabit, HabitLog } from '@model/books/habit'
import { addDays } from '@model/day'
import { reactive, ref, watch } from 'vue'
import { useScreen } from '@/use/useScreen'
import { useChosenDay, useToday } from '@/use/useToday'
import { useUserPage } from '@/use/useUserPage'
import { useWidget } from '@/use/useWidget'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { habitWidget } from './habitWidget'

/** The day that is shown, and its habits. The days before and after it are loaded early, so that a swipe never shows an empty page. */
export function useHabitDays() {
  const today = useToday()
  const day = useChosenDay()
  const days = reactive(new Map<string, DayHabit[]>())
  /** False if there are none at all, not even for other days. */
  const hasHabits = ref(false)
  const list = (searchValue: string, userId: number | string) => $api.listHabit({ userId, searchValue })

  const page = useUserPage(async (user) => {
    const asked = day.value
    const reply = await list(asked, user.id)
    if (isDone(reply) && reply.data.length) hasHabits.value = true
    else if (isDone(reply)) {
      const all = await $api.countByTypeHabit({ userId: user.id, status: 0 })
      if (isDone(all)) hasHabits.value = Object.values(all.data).some(({ length }) => length)
    }
    return { ...reply, data: { day: asked, habits: reply.data } }
  }, 0)

  watch(page.data, (loaded) => {
    const user = page.user.value
    if (!loaded || !user) return days.clear()
    days.set(loaded.day, loaded.habits)
    habitWidget.sync(loaded.habits, loaded.day, user)
    for (const near of [addDays(loaded.day, -1), addDays(loaded.day, 1)])
      if (!days.has(near)) void list(near, user.id).then((reply) => isDone(reply) && !days.has(near) && days.set(near, reply.data))
  })
  watch(day, page.retry)

  /** When habits have changed, what was loaded for other days is out of date. */
  function forgetOthers() {
    for (const known of days.keys()) if (known !== day.value) days.delete(known)
  }
  useScreen().onShow(forgetOthers)
  useWidget(habitWidget)

  /** Shows at once what the server has just stored, even if the next load fails. */
  function setLogs(id: number, time: string, change: (logs: HabitLog[]) => HabitLog[]) {
    const habit = days.get(time)?.find((habit) => habit.id === id)
    if (habit) habit.habitLogs = change(habit.habitLogs)
    void page.reload()
  }

  return {
    page,
    today,
    day,
    days,
    hasHabits,
    logged: (log: HabitLog) => setLogs(log.viewItemId, log.time, (logs) => [log, ...logs.filter(({ id }) => id !== log.id)]),
    unlogged(log: HabitLog) {
      setLogs(log.viewItemId, log.time, (logs) => logs.filter(({ id }) => id !== log.id))
      habitWidget.reload()
    },
    removed() {
      forgetOthers()
      void page.reload()
    },
  }
}
