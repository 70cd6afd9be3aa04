/** A timer keeps instants (milliseconds), never a count: it is right however long nothing has ticked. */
export interface Run {
  startTime: number
  /** Since when it stands still. */
  pausedAt?: number
  /** The length of its earlier pauses. */
  pausedMs?: number
}

/** The whole seconds that it has run; 0 when the phone's clock was set back before its start. */
export const secondsOf = ({ startTime, pausedAt, pausedMs = 0 }: Run, now: number) =>
  Math.max(0, Math.floor(((pausedAt ?? now) - startTime - pausedMs) / 1000))

export const paused = <R extends Run>(run: R, now: number): R => ({ ...run, pausedAt: run.pausedAt ?? now })

export const resumed = <R extends Run>(run: R, now: number): R => ({
  ...run,
  pausedAt: undefined,
  pausedMs: (run.pausedMs ?? 0) + now - (run.pausedAt ?? now),
})
