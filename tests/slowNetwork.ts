import { hash } from 'node:crypto'
import type { BrowserContext, Page, Route } from 'playwright-core'
import { type OperationName, operationPath, operations } from '../model/operations'

/*
 * A phone on a train: each reply takes 300 to 1,500 ms, requests and replies overtake each other, and some replies are lost after
 * the server has done the work. This only affects operations, not the app's files.
 *
 *    const net = await slowNetwork(page, { seed: 7, lost: 0.1, untilTold: 0.05 })
 *    net.set('updateBill', { ms: 2000 })
 *    net.set('listBill', { lost: 1, times: 1 })
 *    await net.quiet()
 *    await net.end()
 *
 * With the same seed, the nth request of an operation always has the same delay and the same luck, whatever else is sent. Routes
 * that the test adds later with `page.route` come first.
 */

/** For `page.route`. If a write gets no reply, the app sends it this many times before it tells the user. */
export const UNTIL_TOLD = { times: 4 }

interface Fate {
  /** The time from the request to its reply. A third of it is the way to the server. */
  ms?: number
  /** The probability that the reply is lost, from 0 to 1. */
  lost?: number
  /** How many requests this affects. The default is all of them. */
  times?: number
}

/** `lost` is the probability that a reply gets lost, and `untilTold` that a write gets no reply at all until the user is told. */
export async function slowNetwork(phone: Page | BrowserContext, { seed = 1, lost = 0, untilTold = 0 } = {}) {
  const fates = new Map<string, Fate>()
  /** Writes whose last reply was lost, by their ids, and how often the app will still send them. */
  const unanswered = new Map<string, { left: number; isCutOff: boolean }>()
  const counts = new Map<string, number>()
  const underWay = new Set<Route>()
  let lastAt = 0

  const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))
  /** Returns a random number below 1, which is always the same for the same text. */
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
    const { ms, isLost: isUnlucky } = fateOf(path)
    const id = route.request().headers().requestid
    const isCutOff = !!id && draw(`${path} ${counts.get(path)} told`) < untilTold
    const write = unanswered.get(id!) ?? { left: UNTIL_TOLD.times, isCutOff }
    const isLost = isUnlucky || write.isCutOff
    underWay.add(route)
    try {
      await wait(ms / 3)
      const response = await route.fetch()
      await wait((ms * 2) / 3)
      await (isLost ? route.abort() : route.fulfill({ response }))
    } catch {
      // The page was left or closed in the meantime.
    } finally {
      if (id && isLost && --write.left) unanswered.set(id, write)
      else unanswered.delete(id!)
      underWay.delete(route)
      lastAt = Date.now()
    }
  }

  const OPERATIONS = '**/prod-api/modules/**'
  await phone.route(OPERATIONS, carry)
  return {
    /** Changes the delay or the loss of one operation from now on. */
    set: (name: OperationName, fate: Fate) => void fates.set(operationPath(operations[name]), { ...fate }),
    /** Waits until every request has its reply, including those that the app sends after a reply. */
    async quiet() {
      lastAt = Date.now()
      while (underWay.size || unanswered.size || Date.now() - lastAt < 500) await wait(50)
    },
    /** Makes the network fast again. Requests that are under way still take their time. */
    end: () => phone.unroute(OPERATIONS, carry),
  }
}
