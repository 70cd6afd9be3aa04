/** Counts events by key within a sliding time; kept in memory only. */
export class Limit {
  private readonly events = new Map<string, number[]>()

  constructor(
    private readonly most: number,
    private readonly windowMs: number,
  ) {}

  private recent(key: string, now: Date): number[] {
    // Nor do those count that a clock far ahead has left behind.
    const recent = (this.events.get(key) ?? []).filter((at) => Math.abs(now.getTime() - at) < this.windowMs)
    if (recent.length) this.events.set(key, recent)
    else this.events.delete(key)
    return recent
  }

  reached(key: string, now: Date): boolean {
    return this.recent(key, now).length >= this.most
  }

  count(key: string, now: Date) {
    if (this.events.size > 10_000) for (const other of [...this.events.keys()]) this.recent(other, now)
    this.events.set(key, [...this.recent(key, now), now.getTime()])
  }

  /** Takes back what was counted at that moment. */
  uncount(key: string, at: Date) {
    const events = this.events.get(key) ?? []
    if (events.includes(at.getTime())) events.splice(events.indexOf(at.getTime()), 1)
  }

  clear(key: string) {
    this.events.delete(key)
  }
}
