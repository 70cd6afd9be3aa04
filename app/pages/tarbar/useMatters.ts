import type { Kinds } from '@model/kinds'
import { momentOf } from '@model/day'
import { computed, onBeforeUnmount } from 'vue'
import { clock } from '@/shell/clock'
import { events } from '@/shell/events'
import { useUserPage } from '@/use/useUserPage'
import { useWishes } from '@/use/useWishes'
import { $api, withoutReminders } from '@/utils/api'
import { deviceCalendar } from '@/utils/deviceCalendar'
import type { ReminderFields } from '@/utils/reminders'
import { isDone } from '@/utils/requset'
import { tickReminders } from './matterReminders'
import { QUADRANTS } from './quadrants'

type Matter = Kinds['matter']

/** What marks a matter as done as a whole, or opens it again. */
export const completion = (isComplete: 0 | 1) => ({ isComplete, completeTime: isComplete ? momentOf(clock.now()) : '' })

/**
 * Changes a stored matter, and the record with it once the server has agreed. Completing it ends its reminders,
 * opening it again brings them back.
 */
export async function changeMatter(matter: Matter, change: Partial<Matter>) {
  async function send(body: Partial<Matter> & ReminderFields) {
    const reply = await withoutReminders.updateMatter({ id: matter.id, ...body })
    const { calendarEvents: _, ...changed } = body
    if (isDone(reply)) Object.assign(matter, changed)
    return reply
  }
  // Reminders name the title. Those in a phone's own calendar stay as they were written.
  const calendar = deviceCalendar()
  const isNamed = change.title !== undefined && (!calendar || calendar.byKey)
  if (!matter.warnTime || (change.isComplete === undefined && !isNamed)) return send(change)
  // No calendar keeps a tick from being saved, so there always is a reply.
  return (await tickReminders.save({ ...matter, ...change }, change, matter, send))!
}

/** Ticks in a list of matters, which show at once. What is done may leave the list: its tick can still be taken back. */
export function useMatterTicks(rows: () => Matter[] | undefined, written: () => unknown) {
  const ticked = new Map<number, Matter>()
  const ticks = useWishes((id: number, isOn) => changeMatter(ticked.get(id)!, completion(isOn ? 1 : 0)), written)
  return {
    shown: computed(() => rows()?.map((row) => ({ ...row, isComplete: Number(ticks.of(row.id) ?? row.isComplete) as 0 | 1 }))),
    tick(matter: Matter) {
      if (ticks.of(matter.id) === undefined) ticked.set(matter.id, { ...matter })
      void ticks.wish(matter.id, !matter.isComplete)
    },
  }
}

/** The open matters, or the completed ones, by quadrant; the newest first. */
export function useMatters(isComplete: 0 | 1) {
  const page = useUserPage((user) => $api.listMatter({ userId: user.id, isComplete }))
  const { data, reload } = page
  const { shown, tick } = useMatterTicks(() => data.value, reload)
  const cards = computed(() =>
    QUADRANTS.map((quadrant) => ({ quadrant, matters: (shown.value ?? []).filter(({ typeId }) => typeId === quadrant.code).reverse() })),
  )

  // A matter's own page saves while it closes, which may end after this one has loaded again.
  onBeforeUnmount(events.on('recordSaved', ({ kind }) => void (kind === 'matter' && reload())))

  return { ...page, cards, tick }
}
