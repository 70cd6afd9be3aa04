/**
 * Lets each holder, such as an account or a network address, have so many things under way at a time. The rest waits its
 * turn: nobody is refused, and who sends much keeps only himself waiting.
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
      // The next one takes over the place.
      const next = queue.waiting.shift()
      if (next) next()
      else if (!--queue.underWay) all.delete(holder)
    }
  }
}

/** For work that takes a core: so much of it for one holder, and so much for all. */
export function fairQueue<Holder>(each: number, all: number) {
  const [ofEach, ofAll] = [queues<Holder>(each), queues<'all'>(all)]
  return <T>(holder: Holder, work: () => Promise<T>): Promise<T> => ofEach(holder, () => ofAll('all', work))
}
