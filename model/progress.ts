import { type Field, json } from './fields'
import { type Shaped, is } from './shape'

/*
 * How far the user is with a book or a show, and whether he is through with it, follows from facts, each at its moment:
 * his sittings or viewings, and what he said by hand. So it doesn't matter in which order they are entered, and what is
 * taken back leaves no trace.
 */

const fact = is.object({
  at: is.text(19),
  place: is.optional(is.whole(0, 999_999)),
  status: is.optional(is.whole(0, 9)),
  day: is.optional(is.day),
})
/** Said by hand. `at` is "" for what holds from the very beginning; `day` is the one that he gave. */
export type Fact = Shaped<typeof fact>
/** The field that keeps them. The server's own. */
export const facts = { ...json(is.list(fact, 10_000)), empty: '[]' } as Field<Fact[]>

type Said = Omit<Fact, 'at'>

/** How a kind of record tells its place and its state. */
export interface Course<R, E> {
  /** The codes for under way, wished for and finished. */
  states: readonly [begun: number, wanted: number, ended: number]
  /** The place at which it ends, where that counts. */
  lastOf?(record: R): number | null
  /** Of one day the furthest entry counts, not the latest. */
  countsFurthest?: boolean
  /** What a sitting or a viewing tells. */
  entryOf(entry: E, record: R): { at: string; place?: number; isEnd: boolean }
  saidBy(record: R): Said
  /** The record's own words for where its facts lead. */
  standing(now: ReturnType<typeof follow>): Partial<R>
}
type Followed = { createTime: string; facts: readonly Fact[] }

/** What a new record says holds from the beginning; only that it is finished happens now. */
export function firstFacts({ place, status, day }: Said, [begun, , ended]: readonly number[], at: string): Fact[] {
  if (status === ended)
    return [
      { at: '', place },
      { at, status, day },
    ]
  return [{ at: '', place, day, ...(status !== begun && { status }) }]
}

const saysSomething = ({ at: _, ...said }: Fact) => Object.values(said).some((value) => value !== undefined)

/** A record's facts after the user has said something. The last word of a day counts, and what follows anyway needn't be kept. */
export function say<R extends Followed, E>(course: Course<R, E>, record: R, entries: readonly E[], said: Said, at: string): Fact[] {
  let facts = record.facts
  for (const [name, value] of Object.entries(said) as [keyof Said, never][]) {
    const others = facts
      .map((fact) => (fact.at.slice(0, 10) === at.slice(0, 10) ? { ...fact, [name]: undefined } : fact))
      .filter(saysSomething)
    const now = follow(course, { ...record, facts: others }, entries)
    // To date what is finished is to say that it was done on that day.
    const done = name === 'day' && now.status === course.states[2] && { status: now.status }
    // One save is one fact: a book that it puts under way and on its last page isn't finished.
    const same = others.findLast((fact) => fact.at === at)
    facts = now[name] === value ? others : [...others.filter((fact) => fact !== same), { ...same, at, [name]: value, ...done }]
  }
  return facts.filter(saysSomething)
}

/** An end that the user told of himself has its `day`, and says whether entries led there. */
type End = { at: string; place: number; day?: string; isTold?: boolean }

/** Where a record's facts lead, and each end on the way. */
export function follow<R extends Followed, E>(course: Course<R, E>, record: R, entries: readonly E[]) {
  const [begun, wanted, ended] = course.states
  const last = course.lastOf?.(record) ?? 0
  const first = record.facts.find(({ at }) => !at)?.place ?? 0
  const told = entries.map((entry) => course.entryOf(entry, record))

  let [place, status, day, since] = [0, begun, '', '']
  const ends: End[] = []
  /** The present end, where the user told of it himself. */
  let own: End | undefined
  /** Whether entries have led to where he is. */
  let isTold = false
  /** Said to be through with it, he is at the last page until he reads on. */
  let isThrough = false
  /** The day of the entry before, unless the user has said something since. */
  let entered = ''

  function enter(entry: (typeof told)[number]) {
    const enteredOn = entry.at.slice(0, 10)
    // One of the days before the record leads back no further than what it said at first.
    const least = entry.at < record.createTime ? first : 0
    const reached = course.countsFurthest && enteredOn === entered ? place : 0
    place = Math.max(entry.place ?? place, least, reached)
    if (status !== ended) day = entry.at
    if (entry.isEnd) ends.push({ at: entry.at, place })
    if (entry.isEnd) status = ended
    else if (status === wanted) status = begun
    isTold = true
    isThrough = false
    entered = enteredOn
  }

  function hear(fact: Fact, at: string) {
    const before = status
    place = fact.place ?? place
    day = fact.day ?? day
    // Whoever puts the place at the end is through. Where it stood from the very beginning, he was through before.
    const isAtEnd = fact.at && before === begun && last && place >= last
    status = fact.status ?? (isAtEnd ? ended : before)
    if (status === ended) {
      const isNew = before !== ended
      const isDated = fact.status === ended && fact.day !== undefined
      if (isNew || isDated) {
        if (!own) ends.push((own = { at, place, isTold }))
        own.day = day.slice(0, 10)
      }
      isThrough = fact.place === undefined && (isNew || isThrough)
    } else {
      // To wish for it or to give it up takes back that he was through, unless he has begun it again since.
      const end = status !== begun && own
      if (end && !told.some((entry) => entry.at > end.at && entry.at <= at)) ends.pop()
      if (before === ended) isTold = false
      isThrough = false
    }
    entered = ''
  }

  // At the same moment, what was said by hand stands last.
  const steps = [...told, ...record.facts].sort((a, b) => a.at.localeCompare(b.at))
  for (const step of steps) {
    const [at, before] = [step.at || record.createTime, status]
    if ('isEnd' in step) enter(step)
    else hear(step, at)
    if (status !== ended) own = undefined
    else if (before !== ended) since = at
  }
  // The page count may have been lowered since.
  if (last && (isThrough || place > last)) place = last
  return { place, status, day: day.slice(0, 10), since: status === ended ? since : '', ends }
}
