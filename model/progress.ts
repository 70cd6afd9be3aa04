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
export function firstFacts({ place, ...said }: Said, [begun, , ended]: readonly number[], at: string): Fact[] {
  const first = { at: '', place }
  return said.status === ended ? [first, { at, ...said }] : [{ ...first, day: said.day, ...(said.status !== begun && said) }]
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
export function follow<R extends Followed, E>(
  { states: [begun, wanted, ended], countsFurthest, ...course }: Course<R, E>,
  record: R,
  entries: readonly E[],
) {
  const last = course.lastOf?.(record) ?? 0
  const first = record.facts.find(({ at }) => !at)?.place ?? 0
  // At the same moment, what was said by hand stands last.
  const steps: (Fact & { isEnd?: boolean })[] = [...entries.map((entry) => course.entryOf(entry, record)), ...record.facts]
  steps.sort((a, b) => a.at.localeCompare(b.at))

  let [place, status, day, since] = [0, begun, '', '']
  const ends: End[] = []
  /** The present end, where the user told of it himself. */
  let own: End | undefined
  let [isTold, isThrough, entered] = [false, false, '']
  for (const { isEnd, ...step } of steps) {
    const [at, before] = [step.at || record.createTime, status]
    if (isEnd === undefined) {
      place = step.place ?? place
      // Whoever puts the place at the end is through. Where it stood from the very beginning, he was through before.
      status = step.status ?? (step.at && before === begun && last && place >= last ? ended : before)
      day = step.day ?? day
      if (status === ended && (before !== ended || (step.status && step.day !== undefined))) {
        if (!own) ends.push((own = { at, place, isTold }))
        own.day = day.slice(0, 10)
      }
      // To wish for it or to give it up takes back that he was through, unless he has begun it again since.
      const end = status !== ended && status !== begun && own
      if (end && !steps.some(({ isEnd, at: then }) => isEnd !== undefined && then > end.at && then <= at)) ends.pop()
      // He is at the last page then, until he reads on.
      isThrough = status === ended && step.place === undefined && (isThrough || before !== ended)
      entered = ''
    } else {
      // One of the days before the record leads back no further than what it said at first.
      const reached = countsFurthest && at.slice(0, 10) === entered ? place : 0
      place = Math.max(step.place ?? place, at < record.createTime ? first : 0, reached)
      status = isEnd ? ended : before === wanted ? begun : before
      if (before !== ended) day = at
      if (isEnd) ends.push({ at, place })
      isThrough = false
      entered = at.slice(0, 10)
    }
    if (status !== ended) own = undefined
    if (status === ended && before !== ended) since = at
    isTold = isEnd !== undefined || (isTold && (before !== ended || status === ended))
  }
  // The page count may have been lowered since.
  if (last && (isThrough || place > last)) place = last
  return { place, status, day: day.slice(0, 10), since: status === ended ? since : '', ends }
}
