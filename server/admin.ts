import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { momentOf } from '../model/day'
import { backUp } from './backup'
import { findDataFolder } from './dataFolder'
import { openForCommand } from './openHouse'
import { printable } from './printable'
import { readSettings } from './settings'
import { orExit } from './setupFault'
import { name, sql } from './store'

/*
 * What the operator does for the users, from the command line: notices, replies to feedback, versions, agreements and contact
 * details. It works on the database of the running server.
 */
const HELP = `npm run admin -- COMMAND
  backup FOLDER                      copies the database and the pictures, even while the server is running
  notices                            lists all notices, newest first
  notice TITLE FILE.html             publishes a notice
  withdraw ID                        withdraws a notice
  feedback [all]                     lists the unanswered reports, or all of them
  reply ID STATUS TEXT               answers a report (status: 1 in progress, 3 done, 9 declined)
  version VERSION [URL PACKAGE [NOTES.html]]
                                     announces the newest version, with the address of its package, and the package itself for its hash
  share URL                          sets the address that "invite friends" shares
  contact mailbox|qqGroup|website TEXT
  agreement userProtocol|privacyPolicy FILE.html`

const STATUSES = ['0', '1', '3', '9']

function fail(message: string): never {
  console.error(message)
  process.exit(1)
}
function file(path?: string): Buffer {
  if (!path) return fail(HELP)
  try {
    return readFileSync(path)
  } catch (error) {
    return fail(`${resolve(path)} can't be read: ${(error as NodeJS.ErrnoException).code}.`)
  }
}
const print = (line: string) => console.log(printable(line))
const text = (path?: string) => file(path).toString()
const changed = (changes: number, what: string) => console.log(changes ? `${what}: done.` : fail(`${what}: there is none.`))

const commands: Record<string, (...args: (string | undefined)[]) => void> = {
  notices() {
    for (const row of store.all(sql`SELECT "id", "createTime", "title" FROM "serviceNotice" WHERE "hidden" = 0 ORDER BY "id" DESC`))
      print(`${row.id}  ${row.createTime}  ${row.title}`)
  },
  notice(title, path) {
    const info = text(path)
    const { id } = store.run(
      sql`INSERT INTO "serviceNotice" ("userId", "title", "info", "createTime", "updateTime") VALUES (0, ${title!}, ${info}, ${now}, ${now})`,
    )
    console.log(`Notice ${id} is published.`)
  },
  withdraw(id) {
    changed(store.run(sql`UPDATE "serviceNotice" SET "hidden" = 1 WHERE "id" = ${Number(id)}`).changes, `Notice ${id}`)
  },
  feedback(which) {
    const reports = store.all(
      sql`SELECT s.*, u."name" FROM "userSuggest" s LEFT JOIN "serviceUser" u ON u."id" = s."userId" WHERE s."status" < ${which === 'all' ? 10 : 2} ORDER BY s."id"`,
    )
    for (const { id, createTime, status, name: from, issue, contact, images, reply } of reports)
      print(
        [`#${id}  ${createTime}  status ${status}  ${from}${contact ? ` (${contact})` : ''}`, issue, images, reply && `→ ${reply}`, '']
          .filter((line) => line !== null)
          .join('\n'),
      )
    if (!reports.length) console.log('No feedback is waiting for a reply.')
  },
  reply(id, status, text) {
    if (!STATUSES.includes(status!) || text === undefined) fail(HELP)
    const { changes } = store.run(
      sql`UPDATE "userSuggest" SET "status" = ${Number(status)}, "reply" = ${text!}, "updateTime" = ${now} WHERE "id" = ${Number(id)}`,
    )
    changed(changes, `Report ${id}`)
  },
  version(version, url, pack, notes) {
    if (!/^\d+(\.\d+)*$/.test(version ?? '')) fail(HELP)
    if (url && (!/^https:/.test(url) || !pack)) fail('The package needs an https address and, for its digest, the file itself.')
    store.transaction(() => {
      store.run(sql`UPDATE "icon" SET "name" = ${version!} WHERE "type" IN (1, 11) AND "userId" = 0`)
      if (!url) return
      const digest = createHash('sha256').update(file(pack)).digest('hex')
      store.run(sql`UPDATE "commonInfo" SET "info1" = ${url}, "sha256" = ${digest}, "info6" = ${notes ? text(notes) : ''} WHERE "id" = 1`)
    })
    console.log(`The newest version is ${version}.`)
  },
  share(url) {
    if (!/^https?:/.test(url ?? '')) fail(HELP)
    changed(store.run(sql`UPDATE "commonInfo" SET "info2" = ${url!} WHERE "id" = 1`).changes, 'The address')
  },
  contact(which, text) {
    if (!['mailbox', 'qqGroup', 'website'].includes(which!) || text === undefined) fail(HELP)
    changed(store.run(sql`UPDATE "about" SET ${name(which!)} = ${text!} WHERE "id" = 1`).changes, which!)
  },
  agreement(which, path) {
    if (!['userProtocol', 'privacyPolicy'].includes(which!)) fail(HELP)
    changed(store.run(sql`UPDATE "about" SET ${name(which!)} = ${text(path)} WHERE "id" = 1`).changes, which!)
  },
}

const [command = '', ...args] = process.argv.slice(2)
const run = Object.hasOwn(commands, command) ? commands[command] : undefined
if (!command) {
  console.log(HELP)
  process.exit()
}
if (!run && command !== 'backup') fail(`There is no command "${command}".\n\n${HELP}`)
const settings = await orExit(() => findDataFolder(readSettings()))

// A backup only reads, and needs no key.
if (command === 'backup') {
  const folder = resolve(args[0] ?? fail(HELP))
  try {
    backUp(settings, folder)
  } catch (error) {
    fail(`No backup was made: ${(error as Error).message}`)
  }
  console.log(`The backup is in ${folder}. It doesn't contain the key. Keep seal.key (or SEAL_KEY) in another safe place.`)
  process.exit()
}

const store = await orExit(() => openForCommand(settings))
const now = momentOf(new Date())
run?.(...args)
store.close()
