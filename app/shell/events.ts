/** What the whole app may hear of. */
interface Events {
  /** Somebody signed in or out: what is held in memory for the last one goes. */
  accountChanged: void
  /** The lock is about to cover the screen: unsaved text is kept now. */
  'app-lock-before-show': void
  'calendar-reminder-changed': boolean
  /** All days of the cycle were deleted: nothing that is still typed brings one back. */
  cycleReset: void
  /** The HTML of the template that was chosen, for the editor below. */
  getcontent: string
  /** The path of the background that was chosen, for the editor below. */
  getImage: string
  /** The server knows the record no longer that was to be changed: what the open screen shows is old. */
  recordGone: void
  recordSaved: { kind: string; id: number }
}

type Listener<E extends keyof Events> = (data: Events[E]) => void
const listeners = new Map<keyof Events, Set<Listener<never>>>()
const offers = new Map<keyof Events, unknown>()

export const events = {
  /** Answers the function that ends the listening. */
  on<E extends keyof Events>(event: E, listener: Listener<E>): () => void {
    const set = listeners.get(event) ?? new Set()
    listeners.set(event, set.add(listener as Listener<never>))
    if (offers.has(event)) listener(offers.get(event) as Events[E])
    return () => set.delete(listener as Listener<never>)
  },
  /** Listeners run at once, in the sender's turn. */
  emit<E extends keyof Events>(event: E, ...[data]: Events[E] extends void ? [] : [Events[E]]) {
    for (const listener of [...(listeners.get(event) ?? [])]) (listener as (data?: Events[E]) => void)(data)
  },
  /** Also tells those who begin to listen before it is withdrawn: after a reload, the screen below is built only on the way back. */
  offer<E extends keyof Events>(event: E, data: Events[E]) {
    offers.set(event, data)
    for (const listener of [...(listeners.get(event) ?? [])]) listener(data as never)
  },
  withdraw: (event: keyof Events) => void offers.delete(event),
}
