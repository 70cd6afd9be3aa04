import { randomBytes } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { FastifyInstance } from 'fastify'
import { createAccount } from '../account/account'
import type { House } from '../house'
import { digestPassword } from '../account/signIn'
import { sql } from '../store'
import { fillDemo } from '.'
import { phoneRecords } from './phone'

const MAIL = 'demo@example.com'

/**
 * Makes the demo account unless it is there; its password is drawn anew and stands in the data folder. Its sign-in comes
 * last: where a start is broken off, as by a change of the code, the next one begins anew.
 */
export async function makeDemoAccount(house: House) {
  const { store, settings, clock } = house
  if (store.one(sql`SELECT 1 FROM "signIn" WHERE "mail" = ${MAIL}`)) return
  const user = store.transaction(() => createAccount({ house, store, user: 0, now: clock() }, '小满'))
  await fillDemo(house, user)
  const password = `a1${randomBytes(5).toString('hex')}`
  const digest = await digestPassword(password)
  const file = join(settings.dataDir, 'demo-account.txt')
  writeFileSync(file, `${MAIL}\n${password}\n`, { mode: 0o600 })
  store.run(sql`UPDATE "signIn" SET "mail" = ${MAIL}, "password" = ${digest} WHERE "userId" = ${user}`)
  console.log(`The demo account's mail and password: ${file}`)
}

/** What `npm run dev` puts on a phone, and whose sign-in it waits for. */
export function serveDemoPhone(app: FastifyInstance, { store, books, clock }: House) {
  app.get('/prod-api/demoPhone', async () => ({
    ...store.one<{ userId: number }>(sql`SELECT "userId" FROM "signIn" WHERE "mail" = ${MAIL}`),
    books: phoneRecords(books, clock()),
  }))
}
