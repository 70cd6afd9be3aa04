import type { DaySchedule, ScheduleLog } from '@model/books/tarbar/schedule'
import { withTick } from '@model/books/tarbar/schedule'
import { type Ref, reactive, watch } from 'vue'
import { toast } from '@/shell/notice'
import { onNewest } from '@/use/onNewest'
import { useScreen } from '@/use/useScreen'
import { useUserPage } from '@/use/useUserPage'
import { useWidget } from '@/use/useWidget'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'
import { timelineWidget } from './timelineWidget'

/** The schedules of the chosen day, with their marks and ticks. */
export function useTimeline(day: Ref<string>) {
  /** Days that were seen show at once what they held; the reply follows. */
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

  /** After a change anywhere other days may hold something else. */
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

  /** Schedules whose mark or tick is on its way. The next one waits: it builds on what the first has written. */
  const busy = reactive(new Map<number, Promise<void>>())

  /** Writes the day's log, and shows what was written once the server has it. Another device may have marked or ticked meanwhile. */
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
      // A reply that is still on its way may be older than what has just been written.
      void reload()
    })
    busy.set(item.id, turn)
    void turn.finally(() => busy.get(item.id) === turn && busy.delete(item.id))
  }

  return {
    ...page,
    refresh,
    isBusy: (item: DaySchedule) => busy.has(item.id),
    /** Marking leaves the ticks of the day as they are. */
    mark: (item: DaySchedule, status: 0 | 1) => !busy.has(item.id) && write(item, () => ({ status })),
    tick: (item: DaySchedule, place: number, status: 0 | 1) => write(item, (current) => ({ subInfo: withTick(current, place, status) })),
  }
}
