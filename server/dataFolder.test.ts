import { execFile } from 'node:child_process'
import { chmodSync, copyFileSync, existsSync, mkdirSync, readFileSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { promisify } from 'node:util'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { operations } from '../model/operations'
import { openDataFolder } from './dataFolder'
import { earlierColumns } from './earlierColumns'
import { openHouse } from './openHouse'
import { run } from './operations'
import { Seal } from './seal'
import { readSettings } from './settings'
import { name, sql } from './store'
import { type TestHouse, keepBytes, openTestHouse } from './testHouse'

let t: TestHouse
let token: string
beforeEach(async () => {
  t = await openTestHouse()
  token = t.account().token
  await t.call('updateLink', { url: 'a.cn', remark: '暗号' }, { token })
})
afterEach(() => t.close())

const inFolder = (...path: string[]) => join(t.house.settings.dataDir, ...path)
const onDisk = () => Buffer.concat(['tessaly.db', 'tessaly.db-wal'].map((file) => readFileSync(inFolder(file))))
const adminAt = (DATA_DIR: string, ...args: string[]) =>
  promisify(execFile)(process.execPath, ['scripts/run.mjs', 'server/admin.ts', ...args], { env: { ...process.env, DATA_DIR } })
const admin = (...args: string[]) => adminAt(inFolder(), ...args)

/** Starts the server again. */
function start(env = {}) {
  const house = openHouse(readSettings({ DATA_DIR: inFolder(), ...env }), { clock: t.house.clock })
  onTestFinished(() => house.store.close())
  const request = { token, requestId: undefined, address: '', query: {}, body: {} }
  return { house, read: async (name: keyof typeof operations) => JSON.parse((await run(house, operations[name], request)) as string).data }
}

test('a server with encrypted records only starts with the right key', async () => {
  const key = readFileSync(inFolder('seal.key'), 'utf8')
  rmSync(inFolder('seal.key'))
  expect(start).toThrow('key is missing')
  expect(existsSync(inFolder('seal.key'))).toBe(false)
  writeFileSync(inFolder('seal.key'), 'another')
  expect(start).toThrow("seal.key isn't the key")
  writeFileSync(inFolder('seal.key'), `${key}\r\n`)
  expect(() => start({ SEAL_KEY: 'another' })).toThrow("SEAL_KEY isn't the key")
  expect(await start().read('listLink')).toMatchObject([{ remark: '暗号' }])
})

test('commands only work on an existing database, and only its own user can read the files', async () => {
  const nowhere = inFolder('nowhere')
  await expect(adminAt(nowhere, 'notices')).rejects.toMatchObject({
    code: 1,
    stderr: expect.stringMatching(/^There are no records in .*\n$/),
  })
  expect(existsSync(nowhere)).toBe(false)
  chmodSync(inFolder('tessaly.db'), 0o644)
  openDataFolder(t.house.settings)
  for (const file of ['tessaly.db', 'tessaly.db-wal', 'profile']) expect(statSync(inFolder(file)).mode & 0o077, file).toBe(0)
})

test("records of another version aren't changed while a server is using them, and are upgraded at the next start", async () => {
  const { store } = t.house
  store.run(sql`DELETE FROM "upgrade" WHERE "name" = 'gift.name'`)
  store.run(sql`INSERT INTO "gift" ("name") VALUES (' 老王 ')`)
  store.schema = 1
  expect(start).toThrow('database is locked')
  await expect(admin('notices')).rejects.toMatchObject({ code: 1, stderr: expect.stringMatching(/^The records belong to .*\n$/) })
  expect(store.all(sql`SELECT "name" FROM "gift"`)).toEqual([{ name: ' 老王 ' }])
  store.close()
  const told = vi.spyOn(console, 'log').mockReturnValue()
  expect(start().house.store.all(sql`SELECT "name" FROM "gift"`)).toEqual([{ name: '老王' }])
  expect(told.mock.calls).toEqual([['Upgrading the records …']])
  told.mockRestore()
  await admin('notices')
})

test('a renamed field keeps its values, and values that no field would show are refused', async () => {
  const { store } = t.house
  await t.call('updateBillBook', { name: '日常', budget: 3000 }, { token })
  // An earlier version had other names for these fields.
  for (const [kind, from, to] of [
    ['link', 'remark', 'hint'],
    ['billBook', 'budget', 'limit'],
  ] as const)
    store.run(sql`ALTER TABLE ${name(kind)} RENAME COLUMN ${name(from)} TO ${name(to)}`)
  store.run(sql`UPDATE "billBook" SET "versions" = replace("versions", 'budget', 'limit')`)
  store.run(sql`UPDATE "link" SET "hint" = ${new Seal(readFileSync(inFolder('seal.key'), 'utf8')).close('暗号', 'link.hint')}`)
  store.run(sql`INSERT INTO "sealedField" ("place") VALUES ('link.hint')`)
  expect(start).toThrow("which this version doesn't know")

  Object.assign(earlierColumns, { link: { hint: 'remark' }, billBook: { limit: 'budget' } })
  onTestFinished(() => void [delete earlierColumns.link, delete earlierColumns.billBook])
  for (const { read } of [start(), start()]) {
    expect(await read('listLink')).toMatchObject([{ remark: '暗号' }])
    expect(await read('listBillBook')).toMatchObject([{ budget: 3000, versions: [{ budget: 3000 }] }])
  }
  store.run(sql`INSERT INTO "sealedField" ("place") VALUES ('link.info')`)
  expect(start).toThrow('The values of "link.info" are encrypted')
})

test('with a full disk, a server starts and people can read, and a save is refused with the reason', async () => {
  const { house, read } = start()
  expect(house.store.written).toBe(0)
  expect(await read('listLink')).toMatchObject([{ remark: '暗号' }])
  t.house.store.run(sql`PRAGMA "max_page_count" = 1`)
  const told = vi.spyOn(console, 'error').mockReturnValue()
  const content = '字'.repeat(100_000)
  expect(await t.call('updateMemo', { content }, { token })).toMatchObject({ code: 500, msg: '服务器磁盘已满，暂时无法保存' })
  told.mockRestore()
  expect(await t.call('listLink', {}, { token })).toMatchObject({ data: [{ remark: '暗号' }] })
  vi.spyOn(t.house.kind('noticeRead'), 'save').mockImplementationOnce(() => {
    throw Object.assign(new Error('full'), { code: 'SQLITE_FULL' })
  })
  const [{ id }] = (await t.call('listNotice', {}, { token })).data
  expect(await t.call('detailNotice', {}, { token, id })).toMatchObject({ code: 200, data: { id } })
})

test("a value that can't be decrypted is shown as empty, and is still there after an edit", async () => {
  const { data: id } = await t.call('updateLink', { url: 'b.cn' }, { token })
  const { data: feed } = await t.call('calendarFeed', {}, { token })
  const foreign = new Seal('another').close('旧的', 'link.remark')
  t.house.store.run(sql`UPDATE "link" SET "remark" = ${foreign} WHERE "id" = ${id}`)
  t.house.store.run(sql`UPDATE "calendarFeed" SET "secret" = 'damaged'`)
  expect(await start().read('listLink')).toMatchObject([{ remark: '' }, { remark: '暗号' }])
  await t.call('updateLink', { id, url: 'c.cn', remark: '' }, { token })
  expect(t.house.store.one(sql`SELECT "url", "remark" FROM "link" WHERE "id" = ${id}`)).toEqual({ url: 'c.cn', remark: foreign })
  expect((await t.app.inject(`/prod-api/${feed}`)).statusCode).toBe(404)
  expect((await t.app.inject(`/prod-api/${(await t.call('calendarFeed', {}, { token })).data}`)).statusCode).toBe(200)
})

test("card numbers and the secret of the feed aren't readable on the disk, not even from before they were encrypted", async () => {
  const renew = async () => (await t.call('renewCalendarFeed', {}, { token, headers: { requestid: 'once' } })).data as string
  const address = await renew()
  expect(await renew()).toBe(address)
  await t.call('updateBankAssets', { name: '工资卡', type: 1, cardNumber: '6222020200112233' }, { token })
  for (const secret of [address.slice(-36, -4), '6222020200112233']) expect(onDisk().includes(secret), secret).toBe(false)

  t.house.store.run(sql`DELETE FROM "sealedField" WHERE "place" = 'bankAssets.cardNumber'`)
  t.house.store.run(sql`UPDATE "bankAssets" SET "cardNumber" = '6217000010012345'`)
  for (const { read } of [start(), start()]) expect((await read('listBankAssets')).list).toMatchObject([{ cardNumber: '6217000010012345' }])
  expect(onDisk().includes('6217000010012345')).toBe(false)
})

test('a backup that is made while the server writes is complete, and a server can start with it', async () => {
  const gif = Buffer.from('R0lGODlhAQABAAAAACwAAAAAAQABAAACAkQBADs=', 'base64')
  const picture = await keepBytes(t, t.account().id, gif)
  // A killed backup has left this folder. No process has this number.
  mkdirSync(inFolder('yesterday.tessaly-unfinished-99999999'))
  const backup = admin('backup', inFolder('copy'))
  const made = backup.then(() => true)
  do await t.call('updateMemo', { content: '<p>写个不停</p>' }, { token })
  while (!(await Promise.race([made, setTimeout(10)])))

  expect(readdirSync(inFolder()).filter((name) => name.includes('unfinished'))).toEqual([])
  expect(existsSync(inFolder('copy/seal.key'))).toBe(false)
  copyFileSync(inFolder('seal.key'), inFolder('copy/seal.key'))
  const { house, read } = start({ DATA_DIR: inFolder('copy') })
  expect(house.store.checkIntegrity()).toBe('ok')
  expect(await read('listLink')).toMatchObject([{ remark: '暗号' }])
  // A memo and its first version are written together.
  expect(house.store.all(sql`SELECT 1 FROM "memoVersion"`)).toHaveLength((await read('listMemo')).length)
  expect(readFileSync(inFolder('copy', picture))).toEqual(gif)
  // A phone may still show a record that was created after the backup. No other one gets its id.
  for (const kind of ['link', 'bill'].map(name)) {
    const create = sql`INSERT INTO ${kind} ("userId") VALUES (1)`
    expect(house.store.run(create).id).toBeGreaterThan(t.house.store.run(create).id)
  }
})
