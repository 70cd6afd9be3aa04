import { type Field, json } from './fields'
import { type Shaped, is } from './shape'

/*
 * How far the user is with a book or a show, and whether it is finished, follows from facts: what was read or watched, and what
 * the user has set. Each fact has its time. So the order in which facts are entered doesn't matter, and what is deleted leaves no
 * trace.
 */

const fact = is.object({
  at: is.text(19),
  place: is.optional(is.whole(0, 999_999)),
  status: is.optional(is.whole(0, 9)),
  day: is.optional(is.day),
  total: is.optional(is.whole(0, 999_999)),
})
/**
 * Something that the user has set. `at` is "" if it has been true from the start. `day` is the day that was entered, and `total`
 * the number of episodes.
 */
export type Fact = Shaped<typeof fact>
/** The field that stores the facts. Only the server writes it. */
export const facts = { ...json(is.list(fact, 10_000)), empty: '[]' } as Field<Fact[]>

/** What the user can set. */
type Setting = Omit<Fact, 'at'>

/** How a kind of record keeps its place and its state. */
export interface Course<R, E> {
  /** The codes of the three states. */
  states: readonly [begun: number, wanted: number, ended: number]
  /** The last page or episode, if it is known. */
  lastOf?(record: R): number | null
  /** If a day has several entries, the furthest one counts, not the latest. */
  countsFurthest?: boolean
  /** What an entry about reading or watching says. */
  entryOf(entry: E, record: R): { at: string; place?: number; isEnd: boolean }
  settingOf(record: R): Setting
  /** Turns the result of the facts into the record's own fields. */
  standing(now: ReturnType<typeof follow>): Partial<R>
}
type Followed = { createTime: string; facts: readonly Fact[] }

/** The facts of a new record. What it says has been true from the start, except that it is finished: that happens now. */
export function firstFacts({ place, status, day }: Setting, [begun, , ended]: readonly number[], at: string): Fact[] {
  if (status === ended)
    return [
      { at: '', place },
      { at, status, day },
    ]
  return [{ at: '', place, day, ...(status !== begun && { status }) }]
}

const hasValue = ({ at: _, ...setting }: Fact) => Object.values(setting).some((value) => value !== undefined)

/**
 * The facts after the user has set something. Only the last setting of a day counts, and what follows from the other facts isn't
 * stored.
 */
export function withSetting<R extends Followed, E>(
  course: Course<R, E>,
  record: R,
  entries: readonly E[],
  setting: Setting,
  at: string,
): Fact[] {
  const names = Object.keys(setting) as (keyof Setting)[]
  const stand = (facts: readonly Fact[]) => follow(course, { ...record, facts }, entries)
  const unset = Object.fromEntries(names.map((name) => [name, undefined]))
  const others = record.facts.map((fact) => (fact.at.slice(0, 10) === at.slice(0, 10) ? { ...fact, ...unset } : fact)).filter(hasValue)
  // One save is one fact, so a book that is set to its last page and to "reading" at once isn't finished.
  const same = others.findLast((fact) => fact.at === at)
  const having = (fact: Setting) => [...others.filter((other) => other !== same), { ...same, ...fact, at }].filter(hasValue)

  let fact = setting
  for (const name of names.toReversed()) {
    const less = { ...fact, [name]: undefined }
    const now = stand(having(less))
    if (names.every((name) => now[name] === setting[name])) fact = less
  }
  const [ended, before, now] = [course.states[2], stand(record.facts), stand(having(fact))]
  // Setting the day of something finished also says that it was finished on that day.
  if (fact.day !== undefined && now.status === ended) fact = { ...fact, status: ended }
  // Without an earlier setting of the day, its entries may lead elsewhere.
  if (setting.place === undefined && before.status !== ended && now.status !== ended && now.place !== before.place)
    fact = { ...fact, place: before.place }
  return having(fact)
}

/**
 * A time when the book or show was finished. If the user has set that, `day` is the day, and `isFromEntries` says whether the
 * entries had led there. `total` is the number of episodes that there were, and `from` how many of them were watched before.
 */
type End = { at: string; place: number; total: number; from: number; day?: string; isFromEntries?: boolean }

/** The result of a record's facts, and each time that it was finished on the way. */
export function follow<R extends Followed, E>(course: Course<R, E>, record: R, entries: readonly E[]) {
  const [begun, wanted, ended] = course.states
  const last = course.lastOf?.(record) ?? 0
  const first = record.facts.find(({ at }) => !at)?.place ?? 0
  const steps = entries.map((entry) => course.entryOf(entry, record))

  let [place, status, day, since] = [0, begun, '', '']
  // If no fact has it, it has never changed.
  let { total = 0 } = course.settingOf(record)
  /** The number of episodes when it was finished last, unless it was started again from the beginning since. */
  let from = 0
  const ends: End[] = []
  /** The current end, if the user has set it. */
  let own: End | undefined
  /** Whether the current place comes from entries. */
  let isFromEntries = false
  /** A book that the user marks as finished is on its last page until more is read. */
  let isThrough = false
  /** The day of the previous entry, unless the user has set something since then. */
  let entered = ''

  function applyEntry(entry: (typeof steps)[number]) {
    const enteredOn = entry.at.slice(0, 10)
    // An entry for a day before the record was created never goes back to before the place that the record started with.
    const least = entry.at < record.createTime ? first : 0
    const reached = course.countsFurthest && enteredOn === entered ? place : 0
    place = Math.max(entry.place ?? place, least, reached)
    if (status !== ended) day = entry.at
    if (entry.isEnd) ends.push({ at: entry.at, place, total: Math.max(total, place), from })
    if (entry.isEnd) status = ended
    else if (status === wanted) status = begun
    isFromEntries = true
    isThrough = false
    entered = enteredOn
  }

  function applyFact(fact: Fact, at: string) {
    const before = status
    place = fact.place ?? place
    day = fact.day ?? day
    total = fact.total ?? total
    // Setting the place to the end means that it is finished. If it was at the end from the start, it was finished before that.
    const isAtEnd = fact.at && before === begun && last && place >= last
    status = fact.status ?? (isAtEnd ? ended : before)
    if (status === ended) {
      const isNew = before !== ended
      const isDated = fact.status === ended && fact.day !== undefined
      if (isNew || isDated) {
        if (!own) ends.push((own = { at, place, total: 0, from, isFromEntries }))
        own.day = day.slice(0, 10)
        own.total = total || place
      } else if (fact.total || fact.place) {
        // This corrects the number of episodes. If more was watched since, a higher one is that of the next season.
        const end = own ?? ends.at(-1)!
        const isContinued = steps.some((entry) => entry.at.slice(0, 10) > end.at.slice(0, 10) && entry.at <= at)
        end.total = Math.min(total || place, (isContinued && end.total) || Infinity)
      }
      isThrough = fact.place === undefined && (isNew || isThrough)
    } else {
      // Marking it as wanted or given up also undoes the end, unless it was started again since.
      const end = status !== begun && own
      if (end && !steps.some((entry) => entry.at > end.at && entry.at <= at)) ends.pop()
      if (before === ended) [isFromEntries, from] = [false, ends.at(-1)?.total ?? 0]
      if (fact.place! < from) from = 0
      isThrough = false
    }
    entered = ''
  }

  // If both have the same time, what the user has set comes last.
  const all = [...steps, ...record.facts].sort((a, b) => a.at.localeCompare(b.at))
  for (const step of all) {
    const [at, before] = [step.at || record.createTime, status]
    if ('isEnd' in step) applyEntry(step)
    else applyFact(step, at)
    if (status !== ended) own = undefined
    else if (before !== ended) since = at
  }
  // The number of pages may have been lowered since.
  if (last && (isThrough || place > last)) place = last
  return { place, status, day: day.slice(0, 10), total, since: status === ended ? since : '', ends }
}

/** The fields of a record that follow from its facts and its entries. */
export const standingOf = <R extends Followed, E>(course: Course<R, E>, record: R, entries: readonly E[]) =>
  course.standing(follow(course, record, entries))
