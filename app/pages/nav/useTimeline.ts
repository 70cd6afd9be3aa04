import { type DaySchedule, type ScheduleLog, partsOn, withTick } from '@model/books/tarbar/schedule'
import { type Ref, computed, watch } from 'vue'
import { onNewest } from '@/use/onNewest'
import { useScreen } from '@/use/useScreen'
import { useUserPage } from '@/use/useUserPage'
import { useWidget } from '@/use/useWidget'
import { useOptimistic } from '@/use/useOptimistic'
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

  /** What is ticked: a schedule on its day, or one of its parts. */
  interface Tick {
    item: DaySchedule
    time: string
    place?: number
  }
  const ticks = useOptimistic(
    ({ item, time, place }: Tick, status: 0 | 1) =>
      onNewest(
        { id: 0, revision: 0, subInfo: '', ...item.scheduleLog },
        (scheduleLog: Pick<ScheduleLog, 'id' | 'revision' | 'subInfo'>) => {
          const change = place === undefined ? { status } : { subInfo: withTick({ ...item, scheduleLog }, place, status) }
          return $api.appChangeSchedule({ scheduleId: item.id, time, revision: scheduleLog.revision, ...change })
        },
      ),
    refresh,
    ({ item, time, place }) => `${time} ${item.id} ${place}`,
  )
  const rows = computed(() =>
    data.value?.map((item) => {
      const wished = (place?: number) => ticks.of({ item, time: day.value, place })
      return {
        ...item,
        isDone: !!(wished() ?? item.scheduleLog?.status),
        parts: partsOn(item).map((part, i) => ({ ...part, status: wished(i) ?? part.status })),
      }
    }),
  )

  return {
    ...page,
    rows,
    refresh,
    /** Ticks or unticks the schedule, or with `place` one of its parts. */
    tick: (item: DaySchedule, status: 0 | 1, place?: number) => ticks.set({ item, time: day.value, place }, status),
  }
}

/** A schedule as the timeline shows it, with what was just ticked. */
export type TimelineRow = NonNullable<ReturnType<typeof useTimeline>['rows']['value']>[number]
