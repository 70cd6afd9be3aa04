import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { dayOf } from '../model/day'
import { type Operation, operations } from '../model/operations'
import type { Book } from './book'
import { type Call, FileReply } from './call'
import { fillDemo } from './demo'
import { accountOf } from './account/signIn'
import { routes } from './operations'
import { Sql, name, sql } from './store'
import { type TestHouse, openTestHouse } from './testHouse'
import { type Sent, type Values, findRequests, send, undone } from './testRequests'

/*
 * No account can read or change the rows of another one, in any book. The owner gets the demo records, and for each operation the
 * test finds requests that work for the owner. Then two strangers send the same requests: one without any records, and a twin
 * with the same records, who mixes both sets of ids. Their replies must be the same whether or not the owner's rows exist. A book
 * only needs its demo for this.
 */

// Random values are the same for each request, so that replies can be compared.
const dice = vi.hoisted(() => ({ thrown: 0, next: () => (++dice.thrown * 0.618_033_988_75) % 1 }))
vi.mock(import('node:crypto'), async (original) => ({
  ...(await original()),
  randomBytes: (size: number) => Buffer.alloc(size, String(dice.next()).slice(2)),
  randomInt: (from: number, to?: unknown) => Math.floor(typeof to === 'number' ? from + dice.next() * (to - from) : dice.next() * from),
  randomUUID: () => `0-0-0-0-${dice.next()}` as const,
}))
// Instead of a workbook or a document, this returns the text that it is made of. That shows just as much, and takes a hundredth of
// the time.
async function* asText(title: string, pieces: Iterable<unknown> | AsyncIterable<unknown>) {
  yield Buffer.from(title)
  for await (const piece of pieces) yield Buffer.from(JSON.stringify(piece))
}
vi.mock(import('./books/bill/workbook'), async (original) => ({
  ...(await original()),
  writeWorkbook: (title, _columns, pieces) => new FileReply('text/plain', asText(title, pieces)),
}))
vi.mock(import('./books/diary/wordDocument'), async (original) => ({
  ...(await original()),
  writeDocument: async (_call, title, pieces) => new FileReply('text/plain', asText(title, pieces)),
}))

interface Probe {
  operation: Operation
  token: string
  sent: Sent
}
/** These ask an outside service, which can't be reached here. */
const ASKS_OUTSIDE = /^(app(Isbn|Search|Work|Cover)|discern)$/
const pathOf = ({ kind, end }: Operation) => `${kind}/${end}`

let t: TestHouse
let owner: { id: number; token: string }
const owners: (Probe & { wrote: boolean })[] = []
const strangers: Probe[] = []
const untried: string[] = []

function rowsOf(user: number) {
  const { house } = t
  const call = { writes: true, house, store: house.store, user, input: {}, now: house.clock(), today: dayOf(house.clock()) } as Call
  return new Map(house.kinds.map((kind) => [kind.kind, kind.rows(call, sql`"userId" = ${user}`, sql`"id"`) as Values[]]))
}

/**
 * The request with the twin's ids instead of the owner's. One version replaces all of them, and the others leave one unchanged.
 */
function mixed(sent: Sent, twins: Map<string, unknown>): Sent[] {
  const swapped = (values: Values, kept?: string) =>
    Object.fromEntries(Object.entries(values).map(([key, value]) => [key, (key !== kept && twins.get(String(value))) || value]))
  if (Array.isArray(sent)) return [sent.map((row, i) => (i ? row : swapped(row)))]
  const ids = Object.keys(sent).filter((key) => twins.has(String(sent[key])))
  return [undefined, ...(ids.length > 1 ? ids : [])].map((kept) => swapped(sent, kept))
}

beforeAll(async () => {
  t = await openTestHouse()
  const { house } = t
  const { store } = house
  vi.stubGlobal('fetch', () => Promise.reject(new Error('no network')))
  Math.random = dice.next
  store['db'].function('random', dice.next)
  // Nothing has to be written to the disk. The ids of each kind start at another number, so that an id shows its kind.
  store.run(sql`PRAGMA temp_store = MEMORY`)
  store.run(sql`BEGIN`)
  house.kinds.forEach(({ kind }, i) => store.startIdsAt(kind, (i + 1) * 1_000_000 + 1))
  owner = t.account('甲')
  const [twin, newcomer] = [t.account('乙'), t.account('丙')]

  const demo = new Map<string, Sent[]>(routes.map((operation) => [pathOf(operation), []]))
  const recorded = house.books.map((book): Book => ({
    demo: async (given) =>
      book.demo?.({
        ...given,
        call: (name, data, ago) => (demo.get(pathOf(operations[name]))!.push(data as Sent), given.call(name, data, ago)),
      }),
  }))
  await fillDemo(house, owner.id, { books: recorded })
  await fillDemo(house, twin.id)
  t.fill(owner.id, '甲的')
  t.fill(twin.id, '乙的')
  // The first use of a sign-in each day is saved, and would make each of these reads a write.
  for (const { token } of [owner, twin, newcomer]) accountOf(store, token, house.clock())
  const [rows, twinRows] = [rowsOf(owner.id), rowsOf(twin.id)]
  const twins = new Map([...rows].flatMap(([kind, rows]) => rows.map(({ id }, i) => [String(id), twinRows.get(kind)![i]?.id] as const)))

  for (const operation of routes) {
    const kind = house.kinds.find(({ kind }) => kind === operation.kind)
    // Signing in and out has its own tests.
    if (!kind || operation.signedOut || operation.writes === 'in steps') continue
    // An invite code is meant to let another account in. The tests of the score book check what it allows.
    if (operation === operations.getEventByCode) continue
    const found = await findRequests(house, operation, { token: owner.token, rows, sent: demo.get(pathOf(operation))! })
    for (const { sent, ok, wrote } of found) {
      if (ok) owners.push({ operation, token: owner.token, sent, wrote })
      strangers.push({ operation, token: newcomer.token, sent })
      if (ok) strangers.push(...mixed(sent, twins).map((sent) => ({ operation, token: twin.token, sent })))
    }
    const isOfBook = house.books.some(({ kinds }) => kinds?.includes(kind))
    if (isOfBook && !ASKS_OUTSIDE.test(operation.end) && !kind.rules.shared && !found.some(({ ok }) => ok))
      untried.push(`${pathOf(operation)} (${rows.get(kind.kind)!.length} rows): ${[...new Set(found.map(({ text }) => text))].join('; ')}`)
  }
  store.run(sql`COMMIT`)
}, 300_000)
afterAll(() => t.close())

function ask({ operation, token, sent }: Probe) {
  dice.thrown = 0
  return send(t.house, operation, token, sent)
}

/** The reply to each request. What a request writes is undone before the next one. */
async function replies(probes: Probe[]) {
  const all = []
  for (const probe of probes) all.push(await undone(t.house.store, () => ask(probe)))
  return all
}

function withoutOwner<T>(work: () => Promise<T>) {
  const { store } = t.house
  return undone(store, () => {
    for (const table of store.tablesWith('userId')) store.run(sql`DELETE FROM ${name(table)} WHERE "userId" = ${owner.id}`)
    return work()
  })
}

/** One line for each operation. */
const lines = (faults: [Probe, string][]) => [
  ...new Map(faults.map(([{ operation, sent }, fault]) => [operation, `${pathOf(operation)} ${JSON.stringify(sent)}: ${fault}`])).values(),
]

function differences(probes: Probe[], these: { text: string }[], those: { text: string }[]) {
  return lines(
    probes.flatMap((probe, i): [Probe, string][] => {
      const [one, other] = [these[i]!.text, those[i]!.text]
      if (one === other) return []
      const from = Math.max(one.split('').findIndex((char, at) => char !== other[at]) - 40, 0)
      return [[probe, `…${one.slice(from, from + 120)}… instead of …${other.slice(from, from + 120)}…`]]
    }),
  )
}

const LONG = { timeout: 300_000 }
const HOW = `Read through kind.rows(), kind.read() or kind.own(), or put "userId" = \${call.user} into the query, for each table of a join.`

test('for every operation of a book, there is a request that works', () => {
  expect(
    untried,
    `No request was found that works for these operations, so nothing shows that they are safe from strangers. Add a row to the book's ` +
      `demo that the operation can use. If it needs parameters that can't be guessed, call it once in the demo, as its screen does.`,
  ).toEqual([])
})

test("every operation that writes is declared as one, so it isn't done twice after a lost reply", () => {
  const untold = new Set(owners.filter(({ operation, wrote }) => wrote && !operation.writes).map(({ operation }) => pathOf(operation)))
  // Doing these twice has the same result as doing them once.
  for (const path of ['serviceUser/signOut', 'serviceNotice/appDetail']) untold.delete(path)
  expect([...untold], 'Declare that these operations write: add `{ writes: true }` to their rows in model/operations.ts.').toEqual([])
})

test("a stranger's replies are the same whether or not the owner's rows exist", LONG, async () => {
  expect(
    differences(strangers, await replies(strangers), await withoutOwner(() => replies(strangers))),
    `These replies depend on another account's rows. ${HOW} The id of another account has to be refused like one that doesn't exist.`,
  ).toEqual([])
})

test("no stranger can change the owner's rows or add parts to them", LONG, async () => {
  const { store, kinds } = t.house
  const faults: [Probe, string][] = []
  // These are created outside the transaction that is undone after each request. Otherwise SQLite would then read its whole schema
  // again.
  store.run(sql`CREATE TEMP TABLE "trespass" ("what")`)
  let count = 0
  const watch = (table: string, event: string, when: string, what: string) =>
    store.run(
      new Sql(
        `CREATE TEMP TRIGGER "watch${count++}" AFTER ${event} ON "${table}" WHEN ${when} BEGIN INSERT INTO "trespass" VALUES ('${what}'); END`,
        [],
      ),
    )
  for (const table of store.tablesWith('userId'))
    for (const [event, row] of Object.entries({ INSERT: 'NEW', UPDATE: 'OLD', DELETE: 'OLD' }))
      watch(table, event, `${row}."userId" = ${owner.id}`, `${event} on the owner’s ${table}`)
  for (const { kind, fields } of kinds)
    for (const [field, { ref }] of Object.entries(fields))
      for (const event of kinds.some(({ kind }) => kind === ref) ? ['INSERT', 'UPDATE'] : [])
        watch(
          kind,
          event,
          `(SELECT "userId" FROM "${ref}" WHERE "id" = NEW."${field}") = ${owner.id}`,
          `${kind}.${field} names the owner’s ${ref}`,
        )
  for (const probe of strangers)
    await undone(store, async () => {
      await ask(probe)
      const trespass = store.one<{ what: string }>(sql`SELECT "what" FROM "trespass"`)
      if (trespass) faults.push([probe, trespass.what])
    })
  expect(
    lines(faults),
    `A stranger's request reached another account's rows. Write through kind.save(), kind.change() or kind.remove(), or ask kind.own() first.`,
  ).toEqual([])
})

test("records that a stranger has saved show nothing of the owner's, and the other way round", LONG, async () => {
  const reads = owners.filter(({ wrote }) => !wrote)
  const reading = new Set(reads.map(({ operation }) => operation))
  const looks = strangers.filter(({ operation }) => reading.has(operation))
  const writing = new Set(owners.filter(({ wrote }) => wrote).map(({ operation }) => operation))
  const saves = strangers.filter(({ operation }) => writing.has(operation) && !/delete|clear|signOut/i.test(operation.end))
  const afterSaves = (probes: Probe[]) =>
    undone(t.house.store, async () => {
      for (const probe of saves) await ask(probe)
      return replies(probes)
    })
  const all = [...looks, ...reads]
  const apart = [...(await withoutOwner(() => afterSaves(looks))), ...(await replies(reads))]
  expect(
    differences(all, await afterSaves(all), apart),
    `After a stranger saved records with the owner's ids in them, these replies mix the two accounts. ` +
      `Declare each field that holds an id as choice('kind') or belongsTo('kind'). ${HOW}`,
  ).toEqual([])
})
