import { buffer } from 'node:stream/consumers'
import JSZip from 'jszip'
import { addDays, dayOf } from '../model/day'
import type { Operation } from '../model/operations'
import { FileReply } from './call'
import type { House } from './house'
import { type Answer, run, textOf } from './operations'
import { type Sql, type Store, sql } from './store'

/*
 * Finds requests that really work for an operation, without knowing its parameters. It watches which parameters the handler
 * reads, tries likely values for them (from the demo's requests, the account's rows and the calendar), and continues with each
 * request that led to a new query, parameter or refusal.
 */

export type Values = Record<string, unknown>
export type Sent = Values | Values[]

interface Known {
  /** The token of the account that has these rows. */
  token: string
  rows: Map<string, Values[]>
  /** What the demo has sent to the operation. */
  sent: Sent[]
}

/** Runs `work`, and undoes everything that it has written. */
export async function undone<T>(store: Store, work: () => Promise<T>): Promise<T> {
  store.run(sql`SAVEPOINT "trial"`)
  try {
    return await work()
  } finally {
    store.run(sql`ROLLBACK TO "trial"`)
    store.run(sql`RELEASE "trial"`)
  }
}

/** The content of a reply. For a document, these are its parts without the time of writing. */
async function contentOf(answer: Answer): Promise<string> {
  if (!(answer instanceof FileReply)) return textOf(answer)
  const bytes = await buffer(answer.content)
  if (bytes.toString('latin1', 0, 2) !== 'PK') return bytes.toString()
  const parts = (await JSZip.loadAsync(bytes)).file(/^(?!docProps)/)
  return (await Promise.all(parts.map((part) => part.async('string')))).join()
}

/** Returns the reply or the refusal as a text. The names of the parameters that were read are added to `asked`. */
export async function send(house: House, operation: Operation, token: string, sent: Sent, asked = new Set<string>()) {
  const asQuery = (values: Sent) => Object.fromEntries(Object.entries(values).map(([key, value]) => [key, String(value)]))
  const input = new Proxy(operation.verb === 'GET' ? asQuery(sent) : (structuredClone(sent) as Values), {
    get: (values, key: string) => (asked.add(key), values[key]),
  })
  const written = house.store.written
  try {
    const reply = await run(house, operation, { token, requestId: undefined, address: '', query: input, body: input })
    return { ok: true, wrote: house.store.written > written, text: await contentOf(reply) }
  } catch (error) {
    return { ok: false, wrote: false, text: String(error) }
  }
}

/** At most this many, spread from the first to the last. */
const some = <T>(all: readonly T[], most: number) =>
  all.length <= most ? all : Array.from({ length: most }, (_, i) => all[Math.round((i * (all.length - 1)) / (most - 1))]!)

/** Values that a parameter with this name may accept, the most likely first. */
function guesses(house: House, { kind }: Operation, { rows, sent }: Known, parameter: string): unknown[] {
  const idsOf = (kind = '', most = 2) => some(rows.get(kind) ?? [], most).map(({ id }) => id)
  const given = (records: Sent[]) => some([...new Set(records.map((record) => (record as Values)[parameter] ?? ''))], 4)
  const book = house.books.find(({ kinds }) => kinds?.some((other) => other.kind === kind))
  const [own, ...near] = [house.kinds.find((other) => other.kind === kind)!, ...(book?.kinds ?? [])]
  const ref = [own, ...near].find(({ fields }) => fields[parameter]?.ref)?.fields[parameter]!.ref
  const seen = [...given(sent), ...given(rows.get(kind) ?? [])].filter((value) => value !== '')
  if (parameter === 'userId') return idsOf('serviceUser')
  if (ref) return [...seen, ...idsOf(ref), 0]
  if (/^ids?$|Ids?$/.test(parameter)) {
    const named = idsOf(parameter.replace(/Ids?$/, ''), 6)
    return [...named, ...seen, ...idsOf(kind, 6), ...near.flatMap((other) => idsOf(other.kind)), 0]
  }
  const today = dayOf(house.clock())
  const [year, month] = [today.slice(0, 4), today.slice(0, 7)]
  const likely: [RegExp, unknown[]][] = [
    [/year/i, [year]],
    [/month/i, [month, Number(month.slice(5))]],
    [/start|begin|from|since/i, [addDays(today, -30)]],
    [/time|date|day|end|^to$/i, [today, addDays(today, -1), `${today} 08:00:00`]],
  ]
  return [...likely.flatMap(([name, values]) => (name.test(parameter) ? values : [])), ...seen, 1, 2, 0, 3, today, month, year]
}

/** Calls `met` with each query, and whether it has found anything. */
function watched(house: House, met: (query: string) => void): House {
  const store: Store = Object.create(house.store)
  for (const way of ['all', 'one', 'run'] as const)
    store[way] = ((query: Sql) => {
      const result = house.store[way](query)
      const first = way === 'run' ? [(result as { changes: number }).changes] : Array.isArray(result) ? result[0] : result
      if (!/total_changes|FROM "token"/.test(query.text)) met(`${query.text} ${Object.values(first ?? {}).some(Boolean)}`)
      return result
    }) as never
  return { ...house, store }
}

/**
 * The search ends after this many attempts or successful requests. As long as none was successful, it makes ten times as many
 * attempts.
 */
const TRIES = 100
const FINDS = 12

/** Requests that take different paths through the operation, and what the owner got for each of them. */
export async function findRequests(house: House, operation: Operation, known: Known) {
  const rows = some(known.rows.get(operation.kind) ?? [], 2)
  const demo = some([...new Map(known.sent.map((sent) => [Object.keys(sent).join(), sent])).values()], 4)
  const saves = operation.verb === 'POST' ? [...rows, ...rows.map(({ id: _, ...row }) => row), [...rows].reverse()] : []
  const waiting: Sent[] = [...demo, {}, ...saves]
  const found: { sent: Sent; ok: boolean; wrote: boolean; text: string }[] = []
  const [met, tried] = [new Set<string>(), new Set<string>()]
  const watching = watched(house, (query) => met.add(query))

  for (const sent of waiting) {
    const answered = found.filter(({ ok }) => ok).length
    if (answered >= FINDS || tried.size >= TRIES * (answered ? 1 : 10)) break
    if (tried.has(JSON.stringify(sent))) continue
    tried.add(JSON.stringify(sent))
    const [asked, before] = [new Set<string>(), met.size]
    const reply = await undone(house.store, () => send(watching, operation, known.token, sent, asked))
    for (const news of [reply.ok ? '' : reply.text, ...asked]) met.add(news)
    if (met.size === before) continue
    found.push({ sent, ...reply })
    if (Array.isArray(sent)) continue

    const open = [...asked]
      .filter((parameter) => !/^(calendarEvents|pageSize|pageNum)$/.test(parameter))
      .filter((parameter) => !(parameter in sent) || /^ids?$|Ids?$|type$/i.test(parameter) || !reply.ok)
      .map((parameter) => [parameter, guesses(house, operation, known, parameter)] as const)
    // First all parameters at once, because some are refused with the same message. Then each one alone, starting with the most
    // likely values.
    waiting.push({ ...Object.fromEntries(open.map(([parameter, values]) => [parameter, values[0]])), ...sent })
    for (let i = 0; open.some(([, values]) => i < values.length); i++)
      for (const [parameter, values] of open) if (i < values.length) waiting.push({ ...sent, [parameter]: values[i] })
  }
  return found
}
