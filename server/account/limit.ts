import { Refusal } from '../../model/refusal'
import type { Call } from '../call'
import { inMemory } from '../inMemory'

interface Try {
  sender: string
  target: string
  at: number
}
interface Rule {
  most: number
  /** Whether it limits a sender, a target, or a sender at one target. */
  of: 'sender' | 'target' | 'pair'
  /** A sliding window in milliseconds. */
  within: number
  refusal?: string
}

const isOf = {
  sender: (one: Try, other: Try) => one.sender === other.sender,
  target: (one: Try, other: Try) => one.target === other.target,
  pair: (one: Try, other: Try) => one.sender === other.sender && one.target === other.target,
}

/**
 * Counts attempts by the network address that they come from and by their target, such as a mail address. If a target allows more
 * attempts than a pair, nobody can lock out somebody else alone.
 */
export class Limit {
  private readonly tries = inMemory(() => new Set<Try>())

  constructor(private readonly rules: readonly Rule[]) {}

  /** Counts one more attempt, or refuses it. */
  count(call: Pick<Call, 'house' | 'address' | 'now'>, target = ''): Try {
    const tries = this.tries(call)
    const next = { sender: call.address, target, at: call.now.getTime() }
    // This also forgets attempts from a time when the clock was far ahead.
    const isWithin = (ms: number, { at }: Try) => Math.abs(next.at - at) < ms
    for (const old of tries) if (!this.rules.some(({ within }) => isWithin(within, old))) tries.delete(old)
    for (const { most, of, within, refusal = '尝试次数过多，请稍后再试' } of this.rules)
      if ([...tries].filter((other) => isOf[of](next, other) && isWithin(within, other)).length >= most) throw new Refusal(refusal)
    tries.add(next)
    return next
  }

  /** Removes an attempt from the count. */
  uncount(call: Pick<Call, 'house'>, counted: Try) {
    this.tries(call).delete(counted)
  }

  /** Forgets the attempts at a target, since its owner has signed in. */
  clear(call: Pick<Call, 'house'>, target: string) {
    for (const counted of this.tries(call)) if (counted.target === target) this.uncount(call, counted)
  }
}
