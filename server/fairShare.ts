import type { ServerResponse } from 'node:http'
import { finished } from 'node:stream'
import { letOthers } from './others'

/* How much of the server one sender and one account hold at once. Whatever they send, or never fetch, others are served. */

/** What a sender keeps open: a connection, or a request that a proxy hands on. */
interface Open {
  destroy(): unknown
  once(event: 'close', gone: () => void): unknown
}
const OPEN = 100
/** After as many new ones in a short time the newest has to go: serving each for a moment would hold up the others. */
const BURST = 250
const BURST_MS = 10_000

/** Counts what each sender keeps open. Beyond the limit the oldest gives way: a browser opens an idle connection anew. */
export function openDoor() {
  const senders = new Map<string, { open: Set<Open>; since: number; opened: number }>()
  return (address: string, newest: Open) => {
    const now = performance.now()
    const sender = senders.get(address) ?? { open: new Set(), since: now, opened: 0 }
    senders.set(address, sender)
    const { open } = sender
    if (now - sender.since > BURST_MS) Object.assign(sender, { since: now, opened: 0 })
    sender.opened++
    open.add(newest)
    newest.once('close', () => {
      open.delete(newest)
      if (!open.size && senders.get(address) === sender) senders.delete(address)
    })
    if (open.size <= OPEN) return
    const surplus = sender.opened > BURST ? newest : [...open][0]!
    open.delete(surplus)
    surplus.destroy()
  }
}

/** Browsers ask for six things at a time. */
const PLACES = { account: 8, sender: 24 }
/** A long body takes several: it is in memory until the request is answered. */
const BYTES_OF_PLACE = 2_000_000

/** What accounts have under way. */
export class Places {
  private readonly taken = new Map<string, number>()
  private readonly waiting = new Set<() => void>()
  private readonly accounts = new WeakMap<ServerResponse, number>()
  private readonly rounds = new Map<number, Promise<void>>()

  /** Lets a request in once there is room for it, and before its body is read; until then it waits. */
  enter(response: ServerResponse, account: number, sender: string, bytes: number): Promise<void> {
    this.accounts.set(response, account)
    const places = 1 + Math.floor(bytes / BYTES_OF_PLACE)
    const limits = [
      [`account ${account}`, PLACES.account],
      [`sender ${sender}`, PLACES.sender],
    ] as const
    const take = (count: number) => {
      for (const [holder] of limits) {
        const taken = (this.taken.get(holder) ?? 0) + count
        if (taken) this.taken.set(holder, taken)
        else this.taken.delete(holder)
      }
    }
    return new Promise((begin) => {
      const tryIt = () => {
        // Who has nothing under way isn't held by others at his address: a house shares one, or a whole town.
        const isOnlyOne = !this.taken.has(limits[0][0])
        if (!isOnlyOne && limits.some(([holder, most]) => (this.taken.get(holder) ?? 0) + places > most)) return
        this.waiting.delete(tryIt)
        take(places)
        begin()
      }
      this.waiting.add(tryIt)
      tryIt()
      finished(response, () => {
        // Whoever left before it was his turn has taken nothing.
        if (this.waiting.delete(tryIt)) return
        take(-places)
        for (const next of [...this.waiting]) next()
      })
    })
  }

  /** An account's requests are worked on one after another, and others come in between, however many it has sent. */
  async round(response: ServerResponse): Promise<void> {
    const account = this.accounts.get(response)
    if (!account) return
    const begins = this.rounds.get(account)
    const ends = Promise.resolve(begins).then(async () => {
      await letOthers(performance.now())
      if (this.rounds.get(account) === ends) this.rounds.delete(account)
    })
    this.rounds.set(account, ends)
    await begins
  }
}
