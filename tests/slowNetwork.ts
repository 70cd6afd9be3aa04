import { hash } from 'node:crypto'
import type { BrowserContext, Page, Route } from 'playwright-core'
import { type OperationName, operationPath, operations } from '../model/operations'

/*
 * A phone in a train: each reply takes 300 to 1,500 ms, requests and replies overtake each other, and some replies get
 * lost though the server has done the work. Only operations are slowed, not the app's files.
 *
 *     const net = await slowNetwork(page, { seed: 7, lost: 0.1 })
 *     net.set('updateBill', { ms: 2000 })
 *     net.set('listBill', { lost: 1, times: 1 })
 *     await net.quiet()
 *     await net.end()
 *
 * The same seed gives the nth request of an operation the same fate, whatever else is sent meanwhile. What the test itself
 * routes later with `page.route` comes first.
 */

/** For `page.route`: the app asks again for a write without an answer so often before it tells its user. */
export const UNTIL_TOLD = { times: 4 }

interface Fate {
  /** From the request to its reply; a third of it passes on the way to the server. */
  ms?: number
  /** How likely the reply gets lost, from 0 to 1. */
  lost?: number
  /** Of how many requests this holds; of all unless told. */
  times?: number
}

export async function slowNetwork(phone: Page | BrowserContext, { seed = 1, lost = 0 } = {}) {
  const fates = new Map<string, Fate>()
  const counts = new Map<string, number>()
  const underWay = new Set<Route>()
  let lastAt = 0

  const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))
  /** Draws a number below 1. */
  const draw = (what: string) => hash('sha256', `${seed} ${what}`, 'buffer').readUInt32BE() / 2 ** 32

  function fateOf(path: string) {
    const count = (counts.get(path) ?? 0) + 1
    counts.set(path, count)
    const set = fates.get(path)
    if (set?.times && !--set.times) fates.delete(path)
    const ms = set?.ms ?? 300 + 1200 * draw(`${path} ${count}`)
    return { ms, isLost: draw(`${path} ${count} lost`) < (set?.lost ?? lost) }
  }

  async function carry(route: Route) {
    const path = /modules\/\w+\/\w+/.exec(route.request().url())![0]
    const { ms, isLost } = fateOf(path)
    underWay.add(route)
    try {
      await wait(ms / 3)
      const response = await route.fetch()
      await wait((ms * 2) / 3)
      await (isLost ? route.abort() : route.fulfill({ response }))
    } catch {
      // The page was left or closed meanwhile.
    } finally {
      underWay.delete(route)
      lastAt = Date.now()
    }
  }

  const OPERATIONS = '**/prod-api/modules/**'
  await phone.route(OPERATIONS, carry)
  return {
    /** From now on, another delay or loss for one operation. */
    set: (name: OperationName, fate: Fate) => void fates.set(operationPath(operations[name]), { ...fate }),
    /** Waits until everything has been answered, and what the app asked upon that, too. */
    async quiet() {
      lastAt = Date.now()
      while (underWay.size || Date.now() - lastAt < 200) await wait(50)
    },
    /** The network is fast again; what is under way takes its time. */
    end: () => phone.unroute(OPERATIONS, carry),
  }
}
