/** An account or a network address. */
export type Holder = number | string

/**
 * Each holder has a certain number of places, and whatever needs one waits for its turn. So nobody is refused, and a holder who
 * sends a lot only delays their own requests. `enter` calls `begin` when there is a place. It returns a function that gives up
 * the place, or stops waiting for it.
 */
export function places(atATime: number) {
  const all = new Map<Holder, { taken: number; waiting: Set<() => void> }>()

  return function enter(holder: Holder, begin: () => void): () => void {
    const queue = all.get(holder) ?? { taken: 0, waiting: new Set() }
    all.set(holder, queue)
    function take() {
      queue.waiting.delete(take)
      queue.taken++
      begin()
    }
    if (queue.taken < atATime) take()
    else queue.waiting.add(take)

    return function leave() {
      if (queue.waiting.delete(take)) return
      queue.taken--
      const [next] = queue.waiting
      if (next) next()
      else if (!queue.taken) all.delete(holder)
    }
  }
}

/** The same for work that is a promise: it has its place until it ends. */
export function queues(atATime: number) {
  const enter = places(atATime)
  return async function inTurn<T>(holder: Holder, work: () => Promise<T>): Promise<T> {
    let leave!: () => void
    await new Promise<void>((begin) => (leave = enter(holder, begin)))
    try {
      return await work()
    } finally {
      leave()
    }
  }
}

/** For work that needs a processor core. There is one limit for each holder, and one for all of them together. */
export function fairQueue(each: number, all: number) {
  const [ofEach, ofAll] = [queues(each), queues(all)]
  return <T>(holder: Holder, work: () => Promise<T>): Promise<T> => ofEach(holder, () => ofAll('all', work))
}
