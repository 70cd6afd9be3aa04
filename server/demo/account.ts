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
 * Creates the demo account unless it exists. Its password is random and is written into the data folder. The sign-in is created
 * last, so if a start is interrupted, for example by a change in the code, the next one starts again.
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

/** Gives `npm run dev` the records that it puts on the phone, and the account whose sign-in it waits for. */
export function serveDemoPhone(app: FastifyInstance, { store, books, clock }: House) {
  app.get('/prod-api/demoPhone', async () => ({
    ...store.one<{ userId: number }>(sql`SELECT "userId" FROM "signIn" WHERE "mail" = ${MAIL}`),
    books: phoneRecords(books, clock()),
  }))
}
