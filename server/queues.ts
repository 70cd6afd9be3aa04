/**
 * Each holder, such as an account or a network address, can only have a certain number of things under way. The others wait for
 * their turn. So nobody is refused, and whoever sends a lot only delays himself.
 */
export function queues<Holder>(atATime: number) {
  const all = new Map<Holder, { underWay: number; waiting: (() => void)[] }>()

  return async function inTurn<T>(holder: Holder, work: () => Promise<T>): Promise<T> {
    const queue = all.get(holder) ?? { underWay: 0, waiting: [] }
    all.set(holder, queue)
    if (queue.underWay < atATime) queue.underWay++
    else await new Promise<void>((begin) => queue.waiting.push(begin))

    try {
      return await work()
    } finally {
      // The next one takes its place.
      const next = queue.waiting.shift()
      if (next) next()
      else if (!--queue.underWay) all.delete(holder)
    }
  }
}

/** For work that needs a processor core. There is one limit for each holder, and one for all of them together. */
export function fairQueue<Holder>(each: number, all: number) {
  const [ofEach, ofAll] = [queues<Holder>(each), queues<'all'>(all)]
  return <T>(holder: Holder, work: () => Promise<T>): Promise<T> => ofEach(holder, () => ofAll('all', work))
}
