/** Ignores the replies to all requests but the newest: `await ask(…)` returns undefined if another one was started since. */
export function latestOnly() {
  let newest = 0
  return async function ask<T>(question: Promise<T> | (() => Promise<T>)): Promise<T | undefined> {
    const mine = ++newest
    const answer = await (typeof question === 'function' ? question() : question)
    return mine === newest ? answer : undefined
  }
}
