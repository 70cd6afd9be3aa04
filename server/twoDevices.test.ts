import { afterAll, beforeAll, expect, test } from 'vitest'
import { dayOf, momentOf } from '../model/day'
import { editOf } from '../model/edit'
import { reckon, storedAs } from '../model/reckoned'
import type { Call } from './call'
import { fillDemo } from './demo'
import type { Kind } from './ownedKind'
import { sql } from './store'
import { type TestHouse, openTestHouse } from './testHouse'

/*
 * Two phones show the same record, and their users change different things of it. Whichever saves first, both changes
 * stand as they would alone, and what is reckoned follows from both. Each value in several fields, each list and each
 * reckoned field of all kinds is tried beside every other value of its record, and a list beside itself.
 */

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

type Values = Record<string, unknown>
type Names = readonly string[]

const MADE_UP = ['2026-03-15', '2026-03-15 08:00:00', '2020-01-01 08:00:00', '08:30', '#123456', 1, 2, 0]
const PIECES = ['08:15', '20:30', '7', '3', '5', '8', ...['壳', '膜'].map((name) => ({ name, price: '9', type: 1, date: '' }))]
/** They follow from others where they stand, and the editor offers no field for them there. */
const GIVEN_NOWHERE = ['savePlan.targetAmount']
/** They hold a list and more. */
const RULES = ['matter.matterRepeat']

function parsed(value: unknown): unknown {
  try {
    return JSON.parse(String(value || '[]'))
  } catch {
    return undefined
  }
}
/** What stands in a list, or in an object of values. */
function piecesOf(value: unknown): unknown[] {
  const list = parsed(value)
  if (Array.isArray(list)) return list
  if (Object(list) === list) return Object.entries(list as object).map(([name, one]) => ({ [name]: one }))
  return String(value).split(/[,|\n]/)
}
const textsOf = (value: unknown) => [...new Set(piecesOf(value).map((piece) => JSON.stringify(piece)))].toSorted().join()
/** A piece of a text that it holds already is taken out. */
function withPiece(value: unknown, piece: unknown): unknown {
  if (typeof value === 'number') return value + Number(piece)
  const list = parsed(value)
  if (typeof piece === 'object' && list) return JSON.stringify(Array.isArray(list) ? [...list, piece] : { ...(list as object), ...piece })
  const isThere = piecesOf(value).includes(piece)
  const separator = String(value).includes('|') ? '|' : ','
  return (isThere ? piecesOf(value).filter((one) => one !== piece) : [...piecesOf(value), piece]).join(separator)
}

test('two devices that change different things of a record lose nothing', async () => {
  const { house } = t
  const { id: user } = t.account()
  await fillDemo(house, user)
  t.fill(user, '原来')
  const now = house.clock()
  const basis = { house, store: house.store, user, list: [], now, moment: momentOf(now), today: dayOf(now), writes: true }
  const callWith = (input: Values) => ({ ...basis, input, id: input.id }) as unknown as Call
  const rowsOf = (kind: Kind) => kind.rows(callWith({}), sql`"userId" = ${user}`) as unknown as Values[]
  const most = (rows: readonly Values[], sizeOf: (row: Values) => number) => rows.toSorted((a, b) => sizeOf(b) - sizeOf(a))[0]!
  const listsOf = ({ kind, fields }: Kind) =>
    Object.keys(fields).filter((name) => fields[name]!.merge && !RULES.includes(`${kind}.${name}`))
  const known = house.kinds.flatMap((kind) => listsOf(kind).flatMap((name) => rowsOf(kind).flatMap((row) => piecesOf(row[name]))))
  const pieces = [...new Map([...PIECES, ...known].map((piece) => [JSON.stringify(piece), piece])).values()]

  /** Phones that show this row. */
  function phonesWith(kind: Kind, row: Values) {
    const { fields, record, ends } = kind
    const stands = (change: Values, found: Values | undefined) =>
      !!found &&
      Object.keys(change).every((name) => {
        const [one, other] = [change, found].map((from) => storedAs(fields[name], from[name]))
        return one === other || (!!fields[name]!.merge && textsOf(one) === textsOf(other))
      })
    /** The record after these changes, each made on a phone of its own; undefined when one is refused. */
    function after(...changes: Values[]): Values | undefined {
      let found: Values | undefined
      try {
        house.store.transaction(() => {
          for (const change of changes) {
            const form = { ...row, ...change }
            const shown = { ...form, ...reckon(record, form, row.given as string, Object.keys(change)) }
            ends.appUpdate!(callWith({ id: row.id, ...editOf(record, row, shown) }))
          }
          found = kind.read(callWith({}), row.id as number) as unknown as Values
          throw new Error('Back to how it was.')
        })
      } catch {
        return found
      }
    }
    const isTaken = (change: Values) =>
      Object.keys(change).every((name) => storedAs(fields[name], change[name]) !== undefined) &&
      !stands(change, row) &&
      stands(change, after(change))
    return { after, stands, isTaken }
  }

  const faults: string[] = []
  function tryValues(kind: Kind, values: readonly Names[], special: readonly Names[]) {
    const rows = rowsOf(kind)
    const row = most(rows, (row) => Object.values(row).filter(Boolean).length)
    const { after, stands, isTaken } = phonesWith(kind, row)
    /** What else the user may make of a value: what stands in another of his records, or something made up. */
    function changesOf(value: Names): Values[] {
      const part = (from: Values) => Object.fromEntries(value.map((name) => [name, from[name]]))
      const othersOf = (name: string) => (kind.fields[name]!.merge ? pieces.map((piece) => withPiece(row[name], piece)) : MADE_UP)
      const found: Values[] = []
      for (const change of [
        ...rows.map(part),
        ...value.flatMap((name) => othersOf(name).map((other) => ({ ...part(row), [name]: other }))),
      ])
        if (found.length < 3 && isTaken(change)) found.push(change)
      return found
    }
    const changes = values
      .filter((value) => !GIVEN_NOWHERE.includes(`${kind.kind}.${value}`))
      .map((value) => [value, changesOf(value)] as const)
    for (const [value, own] of changes.filter(([value]) => special.includes(value))) {
      if (!own.length) faults.push(`${kind.kind}.${value} can't be changed`)
      for (const [other, others] of changes.filter(([other, others]) => other !== value && others.length)) {
        // Some don't go with each other, such as a day and an end that comes before it.
        const pair = own.flatMap((mine) => others.map((theirs) => [mine, theirs])).find((pair) => after(...pair))
        const isKept =
          pair && [after(...pair), after(...pair.toReversed())].every((found) => !found || stands({ ...pair[0], ...pair[1] }, found))
        if (own.length && !isKept) faults.push(`${kind.kind}.${value} beside ${other}: ${JSON.stringify(pair ?? 'always refused')}`)
      }
    }
  }
  function tryList(kind: Kind, name: string) {
    const row = most(rowsOf(kind), (row) => piecesOf(row[name]).length)
    const { after, stands, isTaken } = phonesWith(kind, row)
    const changed = (...by: unknown[]) => ({ [name]: by.reduce(withPiece, row[name]) })
    const own = [...pieces, ...piecesOf(row[name])].filter((piece) => isTaken(changed(piece))).slice(0, 6)
    // Two values of one name are one of them.
    const nameOf = (piece: unknown) => (typeof piece === 'object' ? JSON.stringify([Object.keys(piece!), (piece as Values).name]) : piece)
    const pair = own.flatMap((one, i) => own.slice(i + 1).map((two) => [one, two])).find(([one, two]) => nameOf(one) !== nameOf(two))
    const both = pair && after(...pair.map((piece) => changed(piece)))
    if (!pair || !stands(changed(...pair), both)) faults.push(`${kind.kind}.${name}: ${JSON.stringify([row[name], pair, both?.[name]])}`)
  }

  for (const kind of house.kinds) {
    const { together = [], reckoned = {} } = kind.record
    const single = Object.keys(kind.fields).filter((name) => !kind.fields[name]!.stamp && !together.flat().includes(name))
    const values = [...together, ...single.map((name) => [name])]
    const special = values.filter((value) => value.length > 1 || value.some((name) => kind.fields[name]!.merge || name in reckoned))
    if (special.length) tryValues(kind, values, special)
    for (const name of listsOf(kind)) tryList(kind, name)
  }
  expect(faults).toEqual([])
})
