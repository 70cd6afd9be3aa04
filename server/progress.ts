import { type Course, type Fact, firstFacts, follow, standingOf, withSetting } from '../model/progress'
import { type Call, readId } from './call'
import type { Kind } from './ownedKind'
import { type Store, name, sql } from './store'

type Followed = { id: number; userId: number; createTime: string; updateTime: string; facts: Fact[] }

const latest = (moments: readonly string[]) => moments.reduce((last, moment) => (moment > last ? moment : last))

/**
 * Keeps the records of a kind in the state that follows from their entries and from what the user has set (see
 * `model/progress.ts`).
 */
export function following<R extends Followed, E>(
  course: Course<R, E>,
  kindOf: (call: Call) => Kind<R>,
  entriesOf: (call: Call, id: number) => E[],
) {
  function put(call: Call, record: R, entries: readonly E[]) {
    return kindOf(call).change(call, record.id, { facts: record.facts, ...standingOf(course, record, entries) })
  }
  return {
    /** Call this after an entry was saved or deleted. */
    follow: (call: Call, id: number) => put(call, kindOf(call).own(call, id), entriesOf(call, id)),
    /** Saves a record. If the request changes its place, state or day, the user has set these. */
    save(call: Call) {
      const { facts: _, ...values } = call.input
      const records = kindOf(call)
      const known = readId(values.id)
      const before = known && course.settingOf(records.own(call, known))
      const record = records.own(call, records.save(call, values))
      const setting = course.settingOf(record)
      const entries = entriesOf(call, record.id)
      if (!before) return put(call, { ...record, facts: firstFacts(setting, course.states, call.moment) }, entries)
      const changed = Object.fromEntries(Object.entries(setting).filter(([name, value]) => value !== before[name as keyof typeof before]))
      // What the user sets comes last, even if an entry has a later date.
      const at = latest([call.moment, ...entries.map((entry) => course.entryOf(entry, record).at)])
      // The first time that the number of episodes changes, the old one is stored, too.
      if ('total' in changed && record.facts.every(({ total }) => total === undefined)) record.facts.push({ at: '', total: before.total })
      return put(call, { ...record, facts: withSetting(course, record, entries, changed, at) }, entries)
    },
  }
}

/** A record from an earlier version. `marks` stored some of what the user had set. */
type Earlier = Followed & { marks?: string | null; finishTime?: string }
type EarlierMark = { at: string; status?: number; currentPage?: number; currentEpisode?: number; watchDate?: string }

function factsOfMarks(marks: readonly EarlierMark[], ended: number): Fact[] {
  let state: number | undefined
  const facts = marks.map(({ at, status, currentPage, currentEpisode, watchDate }): Fact => {
    state = status ?? state
    // Setting the day of something finished also says that it was finished on that day.
    const isDated = state === ended && watchDate !== undefined
    return { at, place: currentPage ?? currentEpisode, status: isDated ? ended : status, day: watchDate }
  })
  // If a finished state was taken back later, it doesn't count.
  const isTakenBack = (i: number) => facts.slice(i + 1).some(({ status }) => status !== undefined && status !== ended)
  return facts.map((fact, i) => (fact.status === ended && isTakenBack(i) ? { ...fact, status: undefined } : fact))
}

/** Adds facts to the records of earlier versions. If a state doesn't follow from the entries, the user must have set it. */
export const fillFacts =
  <R extends Followed, E>(course: Course<R, E>, kind: string, entry: string, parent: string) =>
  (store: Store) => {
    const ended = course.states[2]
    for (const row of store.all<R & Earlier>(sql`SELECT * FROM ${name(kind)}`)) {
      const entries = store.all<E & { startPage?: number; episode?: number }>(
        sql`SELECT * FROM ${name(entry)} WHERE "userId" = ${row.userId} AND ${name(parent)} = ${row.id}`,
      )
      const steps = entries
        .map((entry) => ({ ...course.entryOf(entry, row), from: entry.startPage ?? entry.episode ?? 0 }))
        .sort((a, b) => a.at.localeCompare(b.at) || a.from - b.from)
      const { day, ...setting } = course.settingOf(row)
      const last = latest([row.updateTime, ...steps.map(({ at }) => at)])
      const leadTo = (facts: Fact[]) => follow(course, { ...row, facts }, entries)

      const marks: EarlierMark[] | null = JSON.parse(row.marks ?? 'null')
      let facts: Fact[]
      if (marks) facts = factsOfMarks(marks, ended)
      else if (steps[0]) facts = [{ at: '', place: Math.max(0, steps[0].from - 1) }]
      else facts = firstFacts({ ...setting, day }, course.states, row.finishTime || row.createTime)

      if (row.finishTime && leadTo(facts).since !== row.finishTime) facts.push({ at: row.finishTime, status: ended })
      facts = withSetting(course, { ...row, facts }, entries, setting, last)
      if (day !== undefined && leadTo(facts).day !== day) facts.push({ at: last, day })
      store.run(sql`UPDATE ${name(kind)} SET "facts" = ${JSON.stringify(facts)} WHERE "id" = ${row.id}`)
    }
  }
