import { afterAll, beforeAll, expect, test } from 'vitest'
import { type OperationName, operations } from '../model/operations'
import type { Call } from './call'
import type { Kind } from './ownedKind'
import { name, sql } from './store'
import { type TestHouse, openTestHouse } from './testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const MARK = '甲的秘密'
const SAMPLES = [MARK, '2026-03-14', '2026-03-14 08:00:00', '08:00', 1, 0, '{}', '']

/** A row of the account with the mark in every text that takes one; parents are made first. */
function makeRow(kind: Kind, call: Call, ids: Map<string, number>): number {
  const known = ids.get(kind.kind)
  if (known) return known
  const values: Record<string, unknown> = {}
  for (const [field, rule] of Object.entries(kind.fields))
    values[field] = rule.ref
      ? rule.ref === kind.kind
        ? null
        : makeRow(call.house.kind(rule.ref), call, ids)
      : SAMPLES.find((sample) => {
          try {
            rule.read(sample)
            return true
          } catch {
            return false
          }
        })
  const id = kind.insert(call, values)
  ids.set(kind.kind, id)
  return id
}

test('no operation reads, changes or deletes what belongs to another account', async () => {
  const [owner, stranger] = [t.account('甲'), t.account('乙')]
  const { house } = t
  const call = {
    house,
    store: house.store,
    user: owner.id,
    input: {},
    list: [],
    now: house.clock(),
    today: '2026-03-14',
  } as unknown as Call
  const ids = new Map<string, number>([['serviceUser', owner.id]])
  house.store.run(sql`UPDATE "serviceUser" SET "info" = ${MARK} WHERE "id" = ${owner.id}`)
  for (const kind of house.kinds) makeRow(kind, call, ids)
  const rows = () => house.kinds.map((kind) => house.store.all(sql`SELECT * FROM ${name(kind.kind)} WHERE "userId" = ${owner.id}`))
  const before = rows()

  // Every field that names a parent, under the names that the operations know it by.
  const parents = Object.fromEntries(
    house.kinds.flatMap((kind) => Object.entries(kind.fields).flatMap(([field, { ref }]) => (ref ? [[field, ids.get(ref)]] : []))),
  )
  for (const [operation, { kind, withId, verb }] of Object.entries(operations)) {
    const id = ids.get(kind) ?? 1
    const record = { ...parents, id, ids: String(id), userId: owner.id, [`${kind}Id`]: id, name: '乙改的' }
    for (const data of verb === 'GET' ? [record] : [record, { ...record, id: undefined }, [{ ...record }]]) {
      const reply = await t.call(operation as OperationName, data, { token: stranger.token, id: withId ? id : undefined })
      expect(JSON.stringify(reply), operation).not.toContain(MARK)
      expect([200, 500], `${operation}: ${reply.msg}`).toContain(reply.code)
    }
  }
  expect(rows()).toEqual(before)
})

test('without a living sign-in only the open operations answer', async () => {
  for (const token of ['', 'long-gone'])
    for (const [operation, { open, withId }] of Object.entries(operations)) {
      const { code } = await t.call(operation as OperationName, {}, { token, id: withId ? 1 : undefined })
      if (open) expect(code, operation).not.toBe(300)
      else expect(code, operation).toBe(300)
    }
})
