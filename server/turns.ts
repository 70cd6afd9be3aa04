import { setImmediate } from 'node:timers/promises'

let last = Promise.resolve()

/**
 * Long work is done a little at a time, and waits for its next turn in between. Only one has it, whoever asks: all
 * other requests are answered before the next.
 */
export const nextTurn = () => (last = last.then(() => setImmediate()))
