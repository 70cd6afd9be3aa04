import { type Course, type Fact, firstFacts, follow, say } from '../model/progress'
import { type Call, readId } from './call'
import type { Kind } from './ownedKind'
import { type Store, name, sql } from './store'

type Followed = { id: number; userId: number; createTime: string; updateTime: string; facts: Fact[] }

const latest = (moments: readonly string[]) => moments.reduce((last, moment) => (moment > last ? moment : last))

/** Puts the records of a kind where their entries and the user's own words lead (see `model/progress.ts`). */
export function following<R extends Followed, E>(
  course: Course<R, E>,
  kindOf: (call: Call) => Kind<R>,
  entriesOf: (call: Call, id: number) => E[],
) {
  function put(call: Call, record: R, entries: readonly E[]) {
    const { facts } = record
    return kindOf(call).change(call, record.id, { facts, ...course.standing(follow(course, record, entries)) })
  }
  return {
    /** After an entry was written or removed. */
    follow: (call: Call, id: number) => put(call, kindOf(call).own(call, id), entriesOf(call, id)),
    /** Saves a record. What the request changes of its place, state or day is the user's word. */
    save(call: Call) {
      const { facts: _, ...values } = call.input
      const records = kindOf(call)
      const known = readId(values.id)
      const before = known && course.saidBy(records.own(call, known))
      const record = records.own(call, records.save(call, values))
      const said = course.saidBy(record)
      const entries = entriesOf(call, record.id)
      if (!before) return put(call, { ...record, facts: firstFacts(said, course.states, call.moment) }, entries)
      const changed = Object.fromEntries(Object.entries(said).filter(([name, value]) => value !== before[name as keyof typeof before]))
      // By hand is last, also where an entry is dated later.
      const at = latest([call.moment, ...entries.map((entry) => course.entryOf(entry, record).at)])
      return put(call, { ...record, facts: say(course, record, entries, changed, at) }, entries)
    },
  }
}

/** A record of an earlier version: `marks` held some of what was set by hand. */
type Earlier = Followed & { marks?: string | null; finishTime?: string }
type EarlierMark = { at: string; status?: number; currentPage?: number; currentEpisode?: number; watchDate?: string }

function factsOfMarks(marks: readonly EarlierMark[], ended: number): Fact[] {
  let state: number | undefined
  const facts = marks.map(({ at, status, currentPage, currentEpisode, watchDate }): Fact => {
    state = status ?? state
    // To date what is finished is to say that it was done on that day.
    const isDated = state === ended && watchDate !== undefined
    return { at, place: currentPage ?? currentEpisode, status: isDated ? ended : status, day: watchDate }
  })
  // That it was finished counted no more once it was taken back.
  const isTakenBack = (i: number) => facts.slice(i + 1).some(({ status }) => status !== undefined && status !== ended)
  return facts.map((fact, i) => (fact.status === ended && isTakenBack(i) ? { ...fact, status: undefined } : fact))
}

/** Gives the records of earlier versions their facts: where they stand without their entries telling so, it was the user's word. */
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
      const { day, ...said } = course.saidBy(row)
      const last = latest([row.updateTime, ...steps.map(({ at }) => at)])
      const leadTo = (facts: Fact[]) => follow(course, { ...row, facts }, entries)

      const marks: EarlierMark[] | null = JSON.parse(row.marks ?? 'null')
      let facts: Fact[]
      if (marks) facts = factsOfMarks(marks, ended)
      else if (steps[0]) facts = [{ at: '', place: Math.max(0, steps[0].from - 1) }]
      else facts = firstFacts({ ...said, day }, course.states, row.finishTime || row.createTime)

      if (row.finishTime && leadTo(facts).since !== row.finishTime) facts.push({ at: row.finishTime, status: ended })
      facts = say(course, { ...row, facts }, entries, said, last)
      if (day !== undefined && leadTo(facts).day !== day) facts.push({ at: last, day })
      store.run(sql`UPDATE ${name(kind)} SET "facts" = ${JSON.stringify(facts)} WHERE "id" = ${row.id}`)
    }
  }
