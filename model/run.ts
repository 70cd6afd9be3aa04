/** A timer. It stores times (in milliseconds) instead of counting, so it is right even if the app was closed for a long time. */
export interface Run {
  startTime: number
  /** When it was paused, if it still is. */
  pausedAt?: number
  /** How long the earlier pauses were. */
  pausedMs?: number
}

/** How many seconds it has been running. It is 0 if the phone's clock was set back to before the start. */
export const secondsOf = ({ startTime, pausedAt, pausedMs = 0 }: Run, now: number) =>
  Math.max(0, Math.floor(((pausedAt ?? now) - startTime - pausedMs) / 1000))

export const paused = <R extends Run>(run: R, now: number): R => ({ ...run, pausedAt: run.pausedAt ?? now })

export const resumed = <R extends Run>(run: R, now: number): R => ({
  ...run,
  pausedAt: undefined,
  pausedMs: (run.pausedMs ?? 0) + now - (run.pausedAt ?? now),
})
