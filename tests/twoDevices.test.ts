import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { Edit, type Known } from '../app/use/edit/edit'
import type { Moved } from '../app/use/edit/merge'
import { dayOf, momentOf } from '../model/day'
import { storedAs } from '../model/editable'
import { operations } from '../model/operations'
import type { Call } from '../server/call'
import { fillDemo } from '../server/demo'
import { Conflict, type Kind } from '../server/ownedKind'
import { sql } from '../server/store'
import { type TestHouse, openTestHouse } from '../server/testHouse'

vi.mock('@/utils/requset', () => ({}))

/*
 * Two phones show the same record, and their users change it without knowing about each other. Changes of different values must
 * both be kept, whichever phone saves first. If both have changed the same value, the second user is asked.
 */

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

type Values = Record<string, unknown>

const MADE_UP = ['2026-03-15', '2026-03-15 08:00:00', '2020-01-01 08:00:00', '08:30', '20:30', '#123456', '别的', 1, 2, 0, 'b.cn']
/** The server calculates these itself. */
const FOLLOWING = ['schedule.endTime', 'savePlan.targetAmount', 'memberCard.residueAmount', 'assets.endTime', 'sportPlan.endedDate']

test("two devices that change the same record never undo each other's changes unnoticed", async () => {
  const { house } = t
  const { id: user } = t.account()
  await fillDemo(house, user)
  t.fill(user, '原来')
  const now = house.clock()
  const basis = { house, store: house.store, user, list: [], now, moment: momentOf(now), today: dayOf(now), writes: true }
  const callWith = (input: Values) => ({ ...basis, input, id: input.id }) as unknown as Call
  const rowsOf = (kind: Kind) => kind.rows(callWith({}), sql`"userId" = ${user}`) as unknown as Values[]

  /**
   * Returns the row after these changes, each made on a phone that has shown the old row. Undefined if one of them is refused.
   */
  function after(kind: Kind, row: Values, changes: readonly Values[]) {
    const { fields, record, handlers } = kind
    const names = Object.keys(fields).filter((name) => !fields[name]!.stamp)
    const shownOf = (from: Known) => Object.fromEntries(names.map((name) => [name, (from as unknown as Values)[name]]))
    const moved: Moved[] = []
    let found: Values | undefined
    const save = (edit: Edit<Values>) => {
      try {
        handlers.appUpdate!(callWith(edit.body()))
      } catch (error) {
        if (!(error instanceof Conflict)) throw error
        moved.push(edit.takeOver(kind.read(callWith({}), row.id as number)))
        handlers.appUpdate!(callWith(edit.body()))
      }
    }
    try {
      house.store.transaction(() => {
        for (const change of changes) {
          const edit = new Edit<Values>(record, {}, shownOf)
          Object.assign(edit.form, shownOf(row as unknown as Known))
          edit.fill(row as unknown as Known)
          Object.assign(edit.form, change)
          save(edit)
        }
        found = kind.read(callWith({}), row.id as number) as unknown as Values
        throw new Error('Back to how it was.')
      })
    } catch {
      // It was refused, or it has to be looked up.
    }
    return found && { found, moved }
  }

  const faults: string[] = []
  let tried = 0
  const isEdited = ({ kind }: Kind) => Object.values(operations).some((one) => one.kind === kind && one.end === 'appUpdate')
  for (const kind of house.kinds.filter(isEdited)) {
    const { fields, record } = kind
    const rows = rowsOf(kind)
    const row = rows.toSorted((a, b) => Object.values(b).filter(Boolean).length - Object.values(a).filter(Boolean).length)[0]
    if (!row || kind.rules.alwaysNew) continue
    const { together = [] } = record
    const single = Object.keys(fields).filter((name) => !fields[name]!.stamp && !fields[name]!.sealed && !together.flat().includes(name))
    const stands = (change: Values, found: Values) =>
      Object.keys(change).every((name) => storedAs(fields[name], change[name]) === storedAs(fields[name], found[name]))
    /** Other values that the user may choose: the one of another record, or a made-up one. */
    const othersOf = (value: readonly string[]) => {
      const part = (from: Values) => Object.fromEntries(value.map((name) => [name, from[name]]))
      const made = value.flatMap((name) => MADE_UP.map((other) => ({ ...part(row), [name]: other })))
      const isTaken = (change: Values) => {
        const result = !stands(change, row) && after(kind, row, [change])
        return result && stands(change, result.found)
      }
      const different = new Map([...rows.map(part), ...made].map((change) => [JSON.stringify(Object.values(change)), change]))
      return [...different.values()].slice(0, 40).filter(isTaken).slice(0, 2)
    }
    const values = [...together, ...single.map((name) => [name])].filter((value) => !FOLLOWING.includes(`${kind.kind}.${value[0]}`))
    const changes = values.map(othersOf).filter(([first]) => first)
    for (const [i, [mine, theirs]] of changes.entries()) {
      const [other] = changes[(i + 1) % changes.length]!
      const both = changes.length > 1 && after(kind, row, [mine!, other!])
      // Some don't fit together, such as a day and an end before it.
      if (both && !stands({ ...mine, ...other }, both.found)) faults.push(`${kind.kind}: ${JSON.stringify([mine, other, both.moved])}`)
      const same = theirs && after(kind, row, [mine!, theirs])
      if (same && !same.moved.some(({ clashes, joined }) => clashes.length || joined.length))
        faults.push(`${kind.kind}: ${JSON.stringify([mine, theirs])} was no question`)
      tried++
    }
  }
  expect(tried).toBeGreaterThan(200)
  expect(faults).toEqual([])
})
