/** What the whole app may hear of. */
interface Events {
  /** The lock is about to cover the screen: unsaved text is kept now. */
  'app-lock-before-show': void
  'calendar-reminder-changed': boolean
  /** The HTML of the template that was chosen, for the editor below. */
  getcontent: string
  /** The path of the background that was chosen, for the editor below. */
  getImage: string
  recordSaved: { kind: string; id: number }
}

type Listener<E extends keyof Events> = (data: Events[E]) => void
const listeners = new Map<keyof Events, Set<Listener<never>>>()

export const events = {
  /** Answers the function that ends the listening. */
  on<E extends keyof Events>(event: E, listener: Listener<E>): () => void {
    const set = listeners.get(event) ?? new Set()
    listeners.set(event, set.add(listener as Listener<never>))
    return () => set.delete(listener as Listener<never>)
  },
  /** Listeners run at once, in the sender's turn. */
  emit<E extends keyof Events>(event: E, ...[data]: Events[E] extends void ? [] : [Events[E]]) {
    for (const listener of [...(listeners.get(event) ?? [])]) (listener as (data?: Events[E]) => void)(data)
  },
}
