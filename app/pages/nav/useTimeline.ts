import type { DaySchedule, ScheduleLog } from '@model/books/tarbar/schedule'
import { withTick } from '@model/books/tarbar/schedule'
import { type Ref, reactive, watch } from 'vue'
import { toast } from '@/shell/notice'
import { onNewest } from '@/use/onNewest'
import { useScreen } from '@/use/useScreen'
import { doubleTaps } from '@/use/useTurns'
import { useUserPage } from '@/use/useUserPage'
import { useWidget } from '@/use/useWidget'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { timelineWidget } from './timelineWidget'

/** The schedules of the chosen day, with their marks and ticks. */
export function useTimeline(day: Ref<string>) {
  /** Days that were already loaded are shown at once, and updated when the reply arrives. */
  const seen = new Map<string, DaySchedule[]>()
  const page = useUserPage(async (user) => {
    const asked = day.value
    const reply = await $api.listSchedule({ userId: user.id, time: asked })
    if (isDone(reply)) {
      seen.set(asked, reply.data)
      if (asked === day.value) timelineWidget.sync(reply.data, asked, user)
    }
    return reply
  })
  const { data, state, reload } = page

  /** After any change, other days may have changed, too. */
  function refresh() {
    for (const time of seen.keys()) if (time !== day.value) seen.delete(time)
    return reload()
  }
  useScreen().onShow(() => seen.clear())
  useWidget(timelineWidget)

  watch(day, () => {
    const known = seen.get(day.value)
    if (known) data.value = known
    state.value = known ? 'ready' : 'loading'
    void reload()
  })

  /** Schedules whose mark or tick is being saved. The next change waits, because it is based on the previous one. */
  const busy = reactive(new Map<number, Promise<void>>())
  const isDoubleTap = doubleTaps<number>()

  /**
   * Saves the day's log, and shows the change once the server has it. Another device may have marked or ticked something in the
   * meantime.
   */
  function write(item: DaySchedule, change: (current: DaySchedule) => Partial<ScheduleLog>) {
    const time = day.value
    const current = () => seen.get(time)?.find(({ id }) => id === item.id) ?? item
    const turn = (busy.get(item.id) ?? Promise.resolve()).then(async () => {
      const blank = { id: 0, revision: 0, scheduleId: item.id, time, status: 0, subInfo: '' } as ScheduleLog
      let written = blank
      const reply = await onNewest(current().scheduleLog ?? blank, (log) => {
        const changes = change({ ...current(), scheduleLog: log })
        written = { ...log, ...changes }
        return $api.appChangeSchedule(log.id ? { id: log.id, revision: log.revision, ...changes } : written)
      })
      if (!isDone(reply)) return toast(reply.msg || '操作失败')
      written = { ...written, id: reply.data, revision: reply.revision ?? written.revision }
      const rows = seen.get(time)?.map((row) => (row.id === item.id ? { ...row, scheduleLog: written } : row))
      if (rows) seen.set(time, rows)
      if (time !== day.value) return
      if (rows) data.value = rows
      // A reply that is still on its way may be older than this change.
      void reload()
    })
    busy.set(item.id, turn)
    void turn.finally(() => busy.get(item.id) === turn && busy.delete(item.id))
  }

  return {
    ...page,
    refresh,
    isBusy: (item: DaySchedule) => busy.has(item.id),
    /** Marking doesn't change the ticks of the day. */
    mark: (item: DaySchedule, status: 0 | 1) => !isDoubleTap(item.id) && write(item, () => ({ status })),
    tick: (item: DaySchedule, place: number, status: 0 | 1) => write(item, (current) => ({ subInfo: withTick(current, place, status) })),
  }
}
