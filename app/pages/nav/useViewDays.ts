import { ENTRY_TYPES, type Entry, KIND_NAMES, keyOf, readEntry } from '@model/books/view/entry'
import { type Period, stepPeriod } from '@model/period'
import { computed, onBeforeUnmount, ref, shallowReactive, watch } from 'vue'
import { buildColorMap } from '@/pages/tarbar/kindColours'
import { useViewColours } from '@/pages/tarbar/viewColours'
import { events } from '@/shell/events'
import { useLoad } from '@/use/useLoad'
import { usePeriod } from '@/use/usePeriod'
import { type PageState, useUserPage } from '@/use/useUserPage'
import { $api } from '@/utils/api'
import { isDone } from '@/utils/requset'

/** The entries of a period by day. */
type Days = Record<string, Entry[]>

const nameOf = ({ queryType, from }: Period) => `${queryType} ${from}`

/**
 * What the View tab shows: a day, week or month with its entries, and the switches and colours of the kinds. `ticked` adds what
 * was just ticked to an entry.
 */
export function useViewDays(ticked: (entry: Entry) => Entry) {
  const period = usePeriod(0)
  /** The period that is shown, and those beside it that were already loaded. A reply is only ever stored for its own period. */
  const loaded = shallowReactive(new Map<string, Days>())
  const asking = new Map<string, Promise<boolean>>()
  const failure = ref<string>()

  const page = useUserPage(async (user) => {
    forgetAllBut(period.value)
    void load()
    return $api.appView({ userId: user.id })
  }, 0)
  const { choice } = useViewColours()
  const rows = computed(() => page.data.value ?? [])
  const shownTypes = computed(() =>
    ENTRY_TYPES.filter((type) => rows.value.some((row) => row.featureName === KIND_NAMES[type] && !row.isView)),
  )

  function forgetAllBut(...kept: Period[]) {
    const names = kept.map(nameOf)
    for (const map of [loaded, asking]) for (const name of map.keys()) if (!names.includes(name)) map.delete(name)
  }

  const { begin } = useLoad(() => load())
  /** Resolves with whether the newest request for the period has succeeded. */
  function load(): Promise<boolean> {
    const { queryType, day, from } = period.value
    const name = nameOf(period.value)
    failure.value = undefined
    const question = { userId: page.user.value?.id, type: queryType + 1, time: queryType === 2 ? from : day }
    const arrived = begin()
    const mine: Promise<boolean> = $api.listUserView(question).then((reply) => {
      if (asking.get(name) !== mine) return asking.get(name) ?? false
      if (isDone(reply)) {
        loaded.set(name, Object.fromEntries(Object.entries(reply.data).map(([day, list]) => [day, list.map(readEntry)])))
        if (name === nameOf(period.value)) arrived()
      } else if (name === nameOf(period.value)) failure.value = reply.msg
      return isDone(reply)
    })
    asking.set(name, mine)
    return mine
  }

  /** Called after a write. If loading fails, the entries are removed, because a tick that is out of date could lead to a second step. */
  async function refreshCurrentView() {
    const name = nameOf(period.value)
    forgetAllBut(period.value)
    const isLoaded = await load()
    if (!isLoaded) loaded.delete(name)
    return isLoaded
  }

  watch(period, (now) => {
    forgetAllBut(stepPeriod(now, -1), now, stepPeriod(now, 1))
    void load()
  })
  watch(
    () => page.user.value?.id,
    () => forgetAllBut(),
    { flush: 'sync' },
  )
  // The page of a matter saves while it closes, which may end after this screen has loaded.
  onBeforeUnmount(events.on('recordSaved', ({ kind }) => void (kind === 'matter' && page.user.value && load())))

  const daysOf = (of: Period) => loaded.get(nameOf(of))
  const entriesOn = (day: string, of = period.value) => (daysOf(of)?.[day] ?? []).map(ticked)

  return {
    page,
    period,
    failure,
    colours: computed(() => buildColorMap(rows.value, choice.value)),
    shownTypes,
    load,
    refreshCurrentView,
    entriesOn,
    /** Leaves out the kinds that are switched off. */
    shownOn: (day: string, of?: Period) => entriesOn(day, of).filter(({ type }) => shownTypes.value.includes(type)),
    /** The same entry in the newest reply. */
    current: (entry: Entry) => entriesOn(entry.time).find((other) => keyOf(other) === keyOf(entry)) ?? entry,
    stateOf: (of: Period): PageState =>
      daysOf(of) ? 'ready' : failure.value !== undefined && nameOf(of) === nameOf(period.value) ? 'failed' : 'loading',
  }
}
