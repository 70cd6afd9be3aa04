import type { Kinds } from '@model/kinds'
import { momentOf } from '@model/day'
import { computed, onBeforeUnmount } from 'vue'
import { clock } from '@/shell/clock'
import { events } from '@/shell/events'
import { useUserPage } from '@/use/useUserPage'
import { useOptimistic } from '@/use/useOptimistic'
import { $api, withoutReminders } from '@/utils/api'
import { deviceCalendar } from '@/utils/deviceCalendar'
import type { ReminderFields } from '@/utils/reminders'
import { isDone } from '@/utils/requset'
import { tickReminders } from './matterReminders'
import { QUADRANTS } from './quadrants'

type Matter = Kinds['matter']

/** The change that completes a matter as a whole, or opens it again. */
export const completion = (isComplete: 0 | 1) => ({ isComplete, completeTime: isComplete ? momentOf(clock.now()) : '' })

/**
 * Changes a stored matter, and updates `matter` once the server has accepted that. Completing it ends its reminders, and opening
 * it again restores them. `typed` will be saved later.
 */
export async function changeMatter(matter: Matter, change: Partial<Matter>, typed: Partial<Matter> = {}) {
  async function send(body: Partial<Matter> & ReminderFields) {
    const reply = await withoutReminders.updateMatter({ id: matter.id, ...body })
    const { calendarEvents: _, ...changed } = body
    if (isDone(reply)) Object.assign(matter, changed)
    return reply
  }
  // Reminders contain the title, but those in a phone's own calendar keep the old one.
  const calendar = deviceCalendar()
  const isNamed = change.title !== undefined && (!calendar || calendar.byKey)
  // The calendar feed leaves out completed matters by itself.
  const isRenewed = change.isComplete === 0 || (!!change.isComplete && !!calendar)
  if (!isRenewed && !isNamed) return send(change)
  // The user may leave the app right after a tick, so it is written before anything is read.
  const { isComplete } = matter
  const ticked = change.isComplete === undefined ? undefined : await send(change)
  if (ticked && !isDone(ticked)) return ticked
  // Another device may have moved it since it was listed here. If that can't be asked now, the listed row counts.
  const newest = await $api.detailMatter({ id: matter.id })
  const stored = { ...matter, ...(isDone(newest) && newest.data), ...typed, isComplete }
  if (!stored.warnTime) return ticked ?? send(change)
  // A tick is saved even if the calendar fails, so there is always a reply.
  const reply = (await tickReminders.save({ ...stored, ...change }, ticked ? {} : change, stored, send))!
  return ticked ?? reply
}

/**
 * The ticks in a list of matters, which are shown at once. A completed matter may disappear from the list, but its tick can still
 * be undone.
 */
export function useMatterTicks(rows: () => Matter[] | undefined, written: () => Promise<boolean>) {
  const ticks = useOptimistic(
    (matter: Matter, isComplete: 0 | 1) => changeMatter(matter, completion(isComplete)),
    written,
    ({ id }) => id,
  )
  return {
    shown: computed(() => rows()?.map((row) => ({ ...row, isComplete: ticks.of(row) ?? row.isComplete }))),
    tick: (matter: Matter) => ticks.set({ ...matter }, matter.isComplete ? 0 : 1),
  }
}

/** The open or the completed matters by quadrant, with the newest first. */
export function useMatters(isComplete: 0 | 1) {
  const page = useUserPage((user) => $api.listMatter({ userId: user.id, isComplete }))
  const { data, reload } = page
  const { shown, tick } = useMatterTicks(() => data.value, reload)
  const cards = computed(() =>
    QUADRANTS.map((quadrant) => ({ quadrant, matters: (shown.value ?? []).filter(({ typeId }) => typeId === quadrant.code).reverse() })),
  )

  // The page of a matter saves while it closes, which may end after this list has loaded.
  onBeforeUnmount(events.on('recordSaved', ({ kind }) => void (kind === 'matter' && reload())))

  return { ...page, cards, tick }
}
