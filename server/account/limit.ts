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
  /** From one sender, at one target, or from that sender at that target. */
  of: 'sender' | 'target' | 'pair'
  /** Milliseconds; the time slides along. */
  within: number
  refusal?: string
}

const isOf = {
  sender: (one: Try, other: Try) => one.sender === other.sender,
  target: (one: Try, other: Try) => one.target === other.target,
  pair: (one: Try, other: Try) => one.sender === other.sender && one.target === other.target,
}

/**
 * Counts tries by the network address that they come from and by what they are aimed at, such as a mail address. Where a
 * target takes more than a pair, nobody locks another out alone.
 */
export class Limit {
  private readonly tries = inMemory(() => new Set<Try>())

  constructor(private readonly rules: readonly Rule[]) {}

  /** Counts one more, or refuses it. */
  count(call: Pick<Call, 'house' | 'address' | 'now'>, target = ''): Try {
    const tries = this.tries(call)
    const next = { sender: call.address, target, at: call.now.getTime() }
    // Nor do those count that a clock far ahead has left behind.
    const isWithin = (ms: number, { at }: Try) => Math.abs(next.at - at) < ms
    for (const old of tries) if (!this.rules.some(({ within }) => isWithin(within, old))) tries.delete(old)
    for (const { most, of, within, refusal = '尝试次数过多，请稍后再试' } of this.rules)
      if ([...tries].filter((other) => isOf[of](next, other) && isWithin(within, other)).length >= most) throw new Refusal(refusal)
    tries.add(next)
    return next
  }

  /** Takes one back. */
  uncount(call: Pick<Call, 'house'>, counted: Try) {
    this.tries(call).delete(counted)
  }

  /** Whom the target belongs to has been here. */
  clear(call: Pick<Call, 'house'>, target: string) {
    for (const counted of this.tries(call)) if (counted.target === target) this.uncount(call, counted)
  }
}
