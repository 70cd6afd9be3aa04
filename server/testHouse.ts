import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { FastifyInstance } from 'fastify'
import { dayOf, momentOf } from '../model/day'
import { type OperationName, type Operation, operationPath, operations } from '../model/operations'
import { buildApp } from './app'
import type { Call } from './call'
import type { House } from './house'
import { openHouse } from './openHouse'
import type { Mail } from './account/mailer'
import type { Kind } from './ownedKind'
import { readSettings } from './settings'
import { digestCost, issueToken } from './account/signIn'
import { sql } from './store'
import { keepPicture, withTemporaryFile } from './uploads'

/** A whole server for tests, with real routes and a real database. The test can set its clock and read its mails. */
export interface TestHouse {
  house: House
  app: FastifyInstance
  mails: Mail[]
  /** Sets the server's clock. */
  at(moment: string): void
  /** Creates an account and signs in. Returns its token and its id. */
  account(name?: string): { token: string; id: number }
  /**
   * Creates a row of every kind that the account doesn't have yet, with `mark` in the texts. Returns the ids by kind. If a kind
   * refuses the row, it is left out.
   */
  fill(account: number, mark: string): Map<string, number>
  call(name: OperationName, data?: object, options?: { token?: string; id?: number | string; headers?: object }): Promise<Reply>
  /** Returns a function that calls operations as this account, and only returns their data. */
  asking(token: string): (name: OperationName, data?: object) => Promise<Reply['data']>
  close(): Promise<void>
}
interface Reply {
  code: number
  msg: string
  revision: number
  // Tests look at what they expect to find.
  // oxlint-disable-next-line typescript/no-explicit-any
  data: any
}

/**
 * Returns the account's row of the kind, or creates one. Each field gets the first sample that it accepts. 0 if the kind refuses
 * the row.
 */
function makeRow(kind: Kind, call: Call, ids: Map<string, number>, samples: readonly unknown[]): number {
  if (ids.has(kind.kind)) return ids.get(kind.kind)!
  // This is set first, because a kind may refer to itself.
  ids.set(kind.kind, kind.find(call, sql`"userId" = ${call.user}`)?.id ?? 0)
  const values: Record<string, unknown> = {}
  for (const [field, rule] of Object.entries(kind.fields)) {
    const parent = call.house.kinds.find(({ kind }) => kind === rule.ref)
    values[field] = parent
      ? makeRow(parent, call, ids, samples)
      : [...samples, ...(rule.range ?? [])].find((sample) => unlessRefused(() => rule.read(sample)) !== undefined)
  }
  const id = ids.get(kind.kind) || unlessRefused(() => kind.insert(call, values)) || 0
  ids.set(kind.kind, id)
  return id
}

function unlessRefused<T>(work: () => T): T | undefined {
  try {
    return work()
  } catch {
    return undefined
  }
}

// These passwords protect nothing.
digestCost.N = 2 ** 10

/** Stores these bytes as a picture of the account. */
export const keepBytes = ({ house }: Pick<TestHouse, 'house'>, account: number, bytes: Buffer) =>
  withTemporaryFile(house.settings, (file) => {
    writeFileSync(file, bytes)
    return keepPicture(house, account, file)
  })

export async function openTestHouse(parts: Partial<House> = {}, appDir?: string): Promise<TestHouse> {
  const dataDir = mkdtempSync(join(tmpdir(), 'tessaly-'))
  let now = new Date('2026-03-14T09:30:00+08:00')
  const mails: Mail[] = []
  const house = openHouse(readSettings({ DATA_DIR: dataDir }), {
    clock: () => now,
    mailer: async (mail) => void mails.push(mail),
    ...parts,
  })
  // Tests don't need to wait for the disk, which takes long on a busy machine.
  house.store.run(sql`PRAGMA synchronous = OFF`)
  const app = await buildApp(house, appDir ? { newest: appDir, earlier: [] } : undefined)

  const testHouse: TestHouse = {
    house,
    app,
    mails,
    at: (moment) => (now = new Date(`${moment.replace(' ', 'T')}+08:00`)),
    account(name = '小明') {
      const { store } = house
      const { id } = store.run(sql`INSERT INTO "serviceUser" ("name") VALUES (${name})`)
      store.run(sql`UPDATE "serviceUser" SET "userId" = "id" WHERE "id" = ${id}`)
      store.run(sql`INSERT INTO "signIn" ("userId", "mail") VALUES (${id}, ${`user${id}@example.cn`})`)
      return { id, token: issueToken(store, id, house.clock()) }
    },
    fill(user, mark) {
      const { store } = house
      const now = house.clock()
      const call = {
        writes: true,
        house,
        store,
        user,
        input: {},
        list: [],
        now,
        moment: momentOf(now),
        today: dayOf(now),
      } as unknown as Call
      const samples = [mark, '2026-03-14', '2026-03-14 08:00:00', '08:00', 1, 0, '{}', '[]', '']
      const ids = new Map([['serviceUser', user]])
      store.run(sql`UPDATE "serviceUser" SET "info" = ${mark} WHERE "id" = ${user}`)
      for (const kind of house.kinds) makeRow(kind, call, ids, samples)
      return ids
    },
    async call(name, data = {}, { token = '', id, headers } = {}) {
      const operation: Operation = operations[name]
      const isGet = operation.verb === 'GET'
      const reply = await app.inject({
        method: operation.verb,
        url: `/prod-api/${operationPath(operation)}${id === undefined ? '' : `/${id}`}`,
        headers: { token, ...headers },
        ...(isGet ? { query: data as Record<string, string> } : { payload: data }),
      })
      // A file is returned as its bytes.
      if (!String(reply.headers['content-type']).includes('json')) return { code: 200, msg: '', revision: 0, data: reply.rawPayload }
      return reply.json()
    },
    asking: (token) => async (name, data) => (await testHouse.call(name, data, { token })).data,
    async close() {
      await app.close()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
  return testHouse
}
