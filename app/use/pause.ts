import { clamp } from '@model/decimal'

/** Runs a function `after` the last call, but no later than `atLatest` after the first. */
export function pause(run: () => void, after: number, atLatest: number) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let first = 0
  const stop = () => {
    clearTimeout(timer)
    first = 0
  }
  const end = () => {
    stop()
    run()
  }
  return {
    stop,
    restart() {
      clearTimeout(timer)
      first ||= Date.now()
      timer = setTimeout(end, clamp(first + atLatest - Date.now(), 0, after))
    },
  }
}
