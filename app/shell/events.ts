/** Events that any part of the app can listen to. */
interface Events {
  /** Somebody has signed in or out. What memory holds for the previous user is cleared. */
  accountChanged: void
  /** The lock is about to cover the screen, so unsaved text has to be stored now. */
  'app-lock-before-show': void
  'calendar-reminder-changed': boolean
  /** All days of the cycle were deleted. What is still being typed must not create one again. */
  cycleReset: void
  /** A form has saved a record of this day. `list` is the visit of the list from which it was opened. */
  daySaved: { list?: string; day: string }
  /** The HTML of the chosen template, for the editor below. */
  getcontent: string
  /** The path of the chosen background, for the editor below. */
  getImage: string
  /** The open screen may be out of date, for example because the server has refused a change or hasn't answered. */
  outOfDate: void
  /** Everything on the screen of this `visit` has been loaded again. It shows at least the first `writes` steps of `writesSoFar`. */
  upToDate: { writes: number; visit: string }
  recordSaved: { kind: string; id: number }
}

type Listener<E extends keyof Events> = (data: Events[E]) => void
const listeners = new Map<keyof Events, Set<Listener<never>>>()
const offers = new Map<keyof Events, unknown>()

export const events = {
  /** Returns a function that removes the listener. */
  on<E extends keyof Events>(event: E, listener: Listener<E>): () => void {
    const set = listeners.get(event) ?? new Set()
    listeners.set(event, set.add(listener as Listener<never>))
    if (offers.has(event)) listener(offers.get(event) as Events[E])
    return () => set.delete(listener as Listener<never>)
  },
  /** Listeners run immediately, before this returns. */
  emit<E extends keyof Events>(event: E, ...[data]: Events[E] extends void ? [] : [Events[E]]) {
    for (const listener of [...(listeners.get(event) ?? [])]) (listener as (data?: Events[E]) => void)(data)
  },
  /**
   * Also reaches listeners that are added later, until the offer is withdrawn. After a reload the screen below is only built when
   * the user goes back.
   */
  offer<E extends keyof Events>(event: E, data: Events[E]) {
    offers.set(event, data)
    for (const listener of [...(listeners.get(event) ?? [])]) listener(data as never)
  },
  withdraw: (event: keyof Events) => void offers.delete(event),
}
