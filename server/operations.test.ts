import { afterAll, beforeAll, expect, test } from 'vitest'
import { link } from '../model/books/website'
import { type OperationName, operations } from '../model/operations'
import { GONE } from '../model/refusal'
import { issueToken } from './account/signIn'
import type { Call } from './call'
import { ownedKind } from './ownedKind'
import { name, sql } from './store'
import { type TestHouse, openTestHouse } from './testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

// Neither of these compiles: a write without protection against being done twice, and waiting inside a transaction.
export const unsafe = [
  // @ts-expect-error What only reads can't write.
  ownedKind(link, { handlers: { appList: (call, kind) => [kind.save(call, {})] } }),
  // @ts-expect-error What writes can't wait.
  ownedKind(link, { handlers: { appDelete: async (call, kind) => kind.remove(call, call.id) } }),
]

const MARK = '甲的秘密'

test('no operation reads, changes or deletes the records of another account', async () => {
  const [owner, stranger] = [t.account('甲'), t.account('乙')]
  const { house } = t
  const ids = t.fill(owner.id, MARK)
  const rows = () => house.kinds.map((kind) => house.store.all(sql`SELECT * FROM ${name(kind.kind)} WHERE "userId" = ${owner.id}`))
  const before = rows()

  // The ids of all parents, by the names of the fields that refer to them.
  const parents = Object.fromEntries(
    house.kinds.flatMap((kind) => Object.entries(kind.fields).flatMap(([field, { ref }]) => (ref ? [[field, ids.get(ref)]] : []))),
  )
  for (const [operation, { kind, withId, verb }] of Object.entries(operations)) {
    const id = ids.get(kind) ?? 1
    const record = { ...parents, id, ids: String(id), userId: owner.id, [`${kind}Id`]: id, name: '乙改的' }
    for (const data of verb === 'GET' ? [record] : [record, { ...record, id: undefined }, [{ ...record }]]) {
      // Each operation gets its own sign-in, because one of them ends it.
      const token = issueToken(house.store, stranger.id, house.clock())
      const reply = await t.call(operation as OperationName, data, { token, id: withId ? id : undefined })
      expect(JSON.stringify(reply), operation).not.toContain(MARK)
      expect([200, 500], `${operation}: ${reply.msg}`).toContain(reply.code)
    }
  }
  expect(rows()).toEqual(before)
})

test('without a valid sign-in, only open operations work', async () => {
  for (const token of ['', 'long-gone'])
    for (const [operation, { open, withId }] of Object.entries(operations)) {
      const { code } = await t.call(operation as OperationName, {}, { token, id: withId ? 1 : undefined })
      if (open) expect(code, operation).not.toBe(300)
      else expect(code, operation).toBe(300)
    }
})

test.each([
  ['again gets the same reply', {}, '甲', { code: 200 }, ['甲']],
  ['with other values gets the current record', {}, '乙', { code: 409, data: { info: '甲', revision: 1 } }, ['甲']],
  ["again isn't created again after it was deleted", { isDeleted: true }, '甲', { code: 200 }, []],
  ['with other values is refused after it was deleted', { isDeleted: true }, '乙', { code: 500, msg: GONE }, []],
  ['by another account is created separately', { isOther: true }, '乙', { code: 200 }, ['甲', '乙']],
])(
  'a new record that is sent %s',
  async (_title, { isDeleted, isOther }: { isDeleted?: boolean; isOther?: boolean }, name, reply, stored) => {
    const accounts = [t.account(), t.account()]
    const save = (name: string, { token } = accounts[0]!) =>
      t.call('updateLink', { info: name, url: 'a.cn', revision: 0 }, { token, headers: { requestId: 'form' } })
    const { data: id } = await save('甲')
    if (isDeleted) await t.call('deleteLink', {}, { token: accounts[0]!.token, id })
    expect(await save(name, accounts[+!!isOther])).toMatchObject(reply)
    const links = await Promise.all(accounts.map(({ token }) => t.call('listLink', {}, { token })))
    expect(links.flatMap(({ data }) => data).map(({ info }: { info: string }) => info)).toEqual(stored)
  },
)

test('a request that is sent again while the first one is running is done once, and both get the same reply', async () => {
  const { house } = t
  const { token, id: user } = t.account()
  const { data: id } = await t.call('updateBillBook', { name: '旅行' }, { token })
  const rows = sql`WITH RECURSIVE "count"("n") AS (SELECT 1 UNION ALL SELECT "n" + 1 FROM "count" WHERE "n" < 20000) SELECT ${user}, ${id} FROM "count"`
  house.store.run(sql`INSERT INTO "bill" ("userId", "bookId") ${rows}`)
  for (const [operation, data] of [
    ['updateLink', { url: 'a.cn' }],
    ['updateMemo', { content: '长'.repeat(500_000) }],
    ['deleteBillBook', { id }],
  ] as const) {
    const send = () => t.call(operation, data, { token, headers: { requestId: operation } })
    const [reply, ...others] = await Promise.all([send(), send(), send()])
    expect(reply.code).toBe(200)
    expect(others).toEqual([reply, reply])
  }
  expect(await Promise.all((['listLink', 'listMemo'] as const).map(async (list) => (await t.asking(token)(list)).length))).toEqual([1, 1])
})

test('an account can only push out its own stored replies, however much it writes', async () => {
  const [busy, other] = [t.account(), t.account()]
  const save = (request: number, { token } = busy) => t.call('updateLink', { url: 'a.cn' }, { token, headers: { requestId: `${request}` } })
  const first = await save(0, other)
  for (let request = 0; request < 1010; request++) await save(request)
  expect(t.house.store.one(sql`SELECT count(*) AS "kept" FROM "request" WHERE "userId" = ${busy.id}`)).toEqual({ kept: 1000 })
  expect(await save(0, other)).toEqual(first)
})

test("every form is saved once, and never replaces something that it hasn't seen", async () => {
  const { house } = t
  const { token, id: user } = t.account()
  const ids = t.fill(user, '原来')
  const call = { house, store: house.store, user, input: {}, writes: true } as unknown as Call
  const kindOf = (name: string) => house.kinds.find(({ kind }) => kind === name)!
  const countOf = (kind: string) => house.store.one<{ rows: number }>(sql`SELECT count(*) AS "rows" FROM ${name(kind)}`)!.rows
  const made: string[] = []
  const faults: string[] = []
  for (const [operation, { kind, end }] of Object.entries(operations)) {
    if (!ids.get(kind) || !/^app(Update|Add|Recharge)$/.test(end)) continue
    const { id: _, revision: __, ...record } = kindOf(kind).own(call, ids.get(kind)!) as unknown as Record<string, unknown>
    const headers = { requestId: operation }
    const save = (more: object) => t.call(operation as OperationName, { ...record, revision: 0, ...more }, { token, headers })
    const before = countOf(kind)
    const { code, data, revision } = await save({})
    if (code !== 200 || countOf(kind) === before) continue
    made.push(kind)
    // Some records can only be added or deleted, or add more than their own row. Sent again, such a record replaces the first one.
    const { alwaysNew, entersMore } = kindOf(kind).rules
    const again = await save({ isCorrected: true })
    if (again.code !== (alwaysNew || entersMore ? 200 : 409) || countOf(kind) !== before + 1)
      faults.push(`${operation} again: ${again.msg}`)
    if (alwaysNew || entersMore || end !== 'appUpdate') continue
    const late = await save({ id: data, revision: revision - 1 })
    if (late.code !== 409) faults.push(`${operation} from an older state: ${late.msg || late.code}`)
    const next = await save({ id: data, revision })
    if (next.code !== 200 || !(next.revision > revision)) faults.push(`${operation} from the present one: ${next.msg}`)
  }
  expect(made.length).toBeGreaterThan(50)
  expect(faults).toEqual([])
})
