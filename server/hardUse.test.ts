import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { type OperationName, operations } from '../model/operations'
import { pictureSize } from './pictureSize'
import { name, sql } from './store'
import { type TestHouse, openTestHouse } from './testHouse'

let t: TestHouse
beforeAll(async () => void (t = await openTestHouse()))
afterAll(() => t.close())

const MB = 1024 * 1024
const post = async (path: string, payload: string, token = '') =>
  (
    await t.app.inject({
      method: 'POST',
      url: `/prod-api/modules/${path}`,
      payload,
      headers: { token, 'content-type': 'application/json' },
    })
  ).json()
function signIn() {
  const { token, id } = t.account()
  return { token, id, call: (name: OperationName, data?: object, headers?: object) => t.call(name, data, { token, headers }) }
}
/** The seconds of work in this process. Other work on the machine doesn't count. */
async function workOf(task: () => unknown): Promise<number> {
  const before = process.cpuUsage()
  await task()
  return process.cpuUsage(before).user / 1e6
}

describe('invalid requests', () => {
  const long = (bytes: number) => JSON.stringify({ mail: 'a'.repeat(bytes) })
  test.each([
    ['a stranger, before the body is read', 'memo/appUpdate', '{', false, '登录失效'],
    ['a long body from a stranger', 'serviceUser/loginMail', long(20_000), false, '内容过大'],
    ['a long body for an unknown operation', 'link/appDrop', long(20_000), false, '内容过大'],
    ['a long body where none is expected', 'link/appUpdate', long(3 * MB), true, '内容过大'],
    [
      'a text that is too long to be read at once',
      'memo/appUpdate',
      JSON.stringify({ content: 'a'.repeat(7 * MB) }),
      true,
      '内容最多2000000个字',
    ],
    ['deeply nested lists', 'memo/appUpdate', '['.repeat(MB) + ']'.repeat(MB), true, '内容过大'],
    ['a million values', 'memo/appUpdate', `[${'{},'.repeat(MB)}{}]`, true, '内容过大'],
    ["an object that can't be converted to text or a number", 'memo/appUpdate', '{"content":[{"toString":1}]}', true, '请求格式有误'],
    ['an invalid escape', 'link/appDelete/%E0%A4%A', '', true, '请求格式有误'],
  ])('refuses %s', async (_title, path, body, signedIn, msg) => {
    expect(await post(path, body, signedIn ? signIn().token : '')).toMatchObject({ msg, data: null })
  })

  test("brackets and quotes in a text aren't treated as structure", async () => {
    expect(await signIn().call('updateMemo', { content: '\\"[{'.repeat(100) })).toMatchObject({ code: 200 })
  })

  test('a change to the unique values of another row is refused', async () => {
    const { call } = signIn()
    await call('updateWarn', { type: 1 })
    const { data: id } = await call('updateWarn', { type: 2 })
    expect((await call('updateWarn', { id, type: 1 })).msg).toBe('记录已存在')
  })
})

test.each([
  ['updateAssets', { otherItem: '[null]' }, '附加项格式不正确'],
  ['updateAssets', { otherItem: '[{"name":"a","price":"1e308","type":1,"date":""}]' }, '附加项格式不正确'],
  ['appAddSchedule', { name: '跑步', subInfo: '[null]' }, '子任务格式不正确'],
  ['updateMatter', { title: '跑步', matterRepeat: '{"type":{"toString":1}}' }, '重复规则格式不正确'],
  ['updateMatter', {}, '请输入事项标题'],
  [
    'updateCalendarEvent',
    { calendarEvents: { kind: 'calendarEvent', events: [{ startTime: '2026-03-15 08:00', duration: 1e9 }] } },
    '时长不能大于527040',
  ],
] as const)('%s refuses a row that would break a later read: %j', async (name, data, msg) => {
  expect((await signIn().call(name, data)).msg).toBe(msg)
})

test('a known request id only gets the stored reply for the same request', async () => {
  const { call } = signIn()
  const headers = { requestid: 'one' }
  for (const url of ['a.cn', 'a.cn', 'b.cn']) await call('updateLink', { url }, headers)
  expect((await call('listLink')).data).toMatchObject([{ url: 'b.cn' }])
  await call('updateMemo', { url: 'a.cn' }, headers)
  expect((await call('listMemo')).data).toHaveLength(1)
})

test('rows that are deleted with their parent are deleted with their reminders, and no others are', async () => {
  const { call, id: user } = signIn()
  const accounts: number[] = []
  for (const name of ['甲', '乙']) {
    const { data: bankAssetsId } = await call('updateBankAssets', { name, type: 1 })
    await call('updateBankAssetsDetail', {
      bankAssetsId,
      name,
      amount: 1,
      calendarEvents: { kind: 'bankAssetsDetail', events: [{ startTime: '2026-03-15 08:00', title: name }] },
    })
    accounts.push(bankAssetsId)
  }
  await call('deleteBankAssets', { id: accounts[0] })
  expect(t.house.store.all(sql`SELECT "title" FROM "calendarEvent" WHERE "userId" = ${user}`)).toEqual([{ title: '乙' }])
})

/** A table whose column "n" has the numbers from 1 to `last`. */
const numbers = (last: number) =>
  sql`(WITH RECURSIVE "count"("n") AS (SELECT 1 UNION ALL SELECT "n" + 1 FROM "count" WHERE "n" < ${last}) SELECT "n" FROM "count")`

describe('no request blocks the others for a second', () => {
  test.each(['<', '<img ', '<br>', '<a b="'])('a text that only consists of %s', async (piece) => {
    const { call } = signIn()
    const content = piece.repeat(500_000 / piece.length)
    for (const name of ['updateMemo', 'updateDiary'] as const)
      expect(await workOf(async () => expect((await call(name, { content })).code).toBe(200))).toBeLessThan(1)
  })

  test('the export of an entry with a tag that is never closed', async () => {
    const { call } = signIn()
    const { data: ids } = await call('updateDiary', { content: '<b>'.repeat(500_000) })
    expect((await call('exportWordDiary', { ids })).msg).toBe('有一篇日记过于复杂，无法导出')
  })

  test('data that begins like a photo, and a photo with long notes, which can still be read', async () => {
    const start = Buffer.from('ffd8ffe000040000', 'hex')
    for (const fill of ['00', 'ffe10002', 'ffe1fffe'])
      expect(
        await workOf(() =>
          expect(() => pictureSize(Buffer.concat([start, Buffer.alloc(14 * MB, fill, 'hex')]))).toThrow(/JPG|offset|bounds/i),
        ),
      ).toBeLessThan(0.5)
    const notes = Array<Buffer>(40).fill(Buffer.concat([Buffer.from('ffe2fffe', 'hex'), Buffer.alloc(0xfffc)]))
    const frame = Buffer.from('ffc0000b080020003001011100', 'hex')
    expect(pictureSize(Buffer.concat([start, ...notes, frame]))).toMatchObject({ type: 'jpg', width: 48, height: 32 })
  })

  test('long lists are sent in pieces, and are complete', async () => {
    const { call, id } = signIn()
    const text = `“"\\\n\u0001</p>😀`.repeat(150_000)
    const texts = [text, '短', `乙${text}`, `丙${text}`]
    for (const content of texts) await call('updateDiary', { content })
    const entries = async (data?: object) => (await call('listDiary', data)).data
    expect((await entries()).map(({ content }: { content: string }) => texts.indexOf(content))).toEqual([3, 2, 1, 0])
    expect((await entries({ digest: 1 })).map(({ body }: { body: string }) => texts.indexOf(body))).toEqual([3, 2, 1, 0])

    t.house.store.run(sql`INSERT INTO "link" ("userId", "url") SELECT ${id}, "n" FROM ${numbers(5000)}`)
    const { data } = await call('listLink')
    expect(data.map(({ url }: { url: string }) => +url)).toEqual(Array.from({ length: 5000 }, (_, i) => 5000 - i))
  })

  test('deleting a book with years of records', async () => {
    const { call, id: user } = signIn()
    const { data: id } = await call('updateBillBook', { name: '旅行' })
    t.house.store.run(sql`INSERT INTO "bill" ("userId", "bookId", "remark") SELECT ${user}, ${id}, "n" FROM ${numbers(110_000)}`)
    const replies: string[] = []
    await Promise.all([
      call('deleteBillBook', { id }).then(({ code }) => replies.push(`deleted: ${code}`)),
      signIn()
        .call('listLink')
        .then(() => replies.push('another’s links')),
    ])
    expect(replies).toEqual(['another’s links', 'deleted: 200'])
    expect(t.house.store.one(sql`SELECT count(*) AS "left" FROM "bill" WHERE "bookId" = ${id}`)).toEqual({ left: 0 })
  })

  test('a new first day for a trip or a savings plan with thousands of entries', async () => {
    const { call, id: user } = signIn()
    const { data: travelId } = await call('updateTravel', { name: '环球', startTime: '2026-03-01', endTime: '2026-03-02' })
    const entry = sql`${user}, ${travelId}, '2026-03-02', '2026-03-02 09:00:00', '2026-03-02 10:30:00'`
    t.house.store.run(
      sql`INSERT INTO "travelDetail" ("userId", "travelId", "day", "startTime", "endTime") SELECT ${entry} FROM ${numbers(20_000)}`,
    )
    expect(await workOf(() => call('updateTravelDay', { travelId, day: '2026-04-30' }))).toBeLessThan(1)
    const { travelDetails } = (await call('detailsTravel', { id: travelId })).data
    expect(travelDetails.at(-1)).toMatchObject({ day: '2026-05-01', startTime: '2026-05-01 09:00:00', endTime: '2026-05-01 10:30:00' })

    const months = { name: '房子', planType: 2, planWay: 0, dayAmount: 1, startDate: '2000-01-01', endDate: '2049-12-31' }
    const { data: planId } = await call('updateSavePlan', months)
    const deposit = sql`${user}, ${planId}, date('2000-01-01', ("n" % 18000) || ' days'), 1, 100`
    t.house.store.run(sql`INSERT INTO "saveMoney" ("userId", "planId", "time", "days", "amount") SELECT ${deposit} FROM ${numbers(20_000)}`)
    expect(await workOf(() => call('updateSavePlan', { id: planId, startDate: '2000-01-05' }))).toBeLessThan(1)
    expect((await call('appPlanDetail', { id: planId })).data.deposits[0].time).toBe('2000-01-05')
  })

  test('a month with thousands of habits', async () => {
    const { call, id } = signIn()
    await call('updateHabit', { name: '喝水' })
    const columns = sql`"userId", "name", "repeatType", "repeatTime", "versions"`
    t.house.store.run(sql`INSERT INTO "habit" (${columns}) SELECT ${columns} FROM "habit", ${numbers(2999)} WHERE "userId" = ${id}`)
    const replies: string[] = []
    await Promise.all([
      call('listUserView', { type: 3, time: '2026-03-14' }).then(({ data }) => replies.push(`${data['2026-03-14'].length} habits`)),
      signIn()
        .call('listLink')
        .then(() => replies.push('another’s links')),
    ])
    expect(replies).toEqual(['another’s links', '3000 habits'])
  })

  test('copying a day to itself ends at a limit', async () => {
    const { call } = signIn()
    const day = '2026-03-14'
    await call('appAddSchedule', { name: '跑步', startDate: day })
    for (let i = 0; i < 10; i++) await call('copyScheduleCopy', { fromDay: day, toDay: day })
    expect((await call('listSchedule', { time: day })).data).toHaveLength(128)
  })
})

test.each([
  ['rows', 'link', 'url', 100_001, 1, 'listLink'],
  ['text', 'schedule', 'eventIds', 600, 100_000, 'getScheduleAppAll'],
] as const)('only as many %s are read at once as fit into memory', async (_title, kind, field, rows, length, list) => {
  const { call, id } = signIn()
  const texts = sql`SELECT ${id}, printf('%.*c', ${length}, 'a') FROM ${numbers(rows)}`
  t.house.store.run(sql`INSERT INTO ${name(kind)} ("userId", ${name(field)}) ${texts}`)
  expect((await call(list)).msg).toBe('记录太多，无法一次读取')
})

/** These operations ask another server or write a file. */
const HAS_OWN_TESTS = /^(app(Isbn|Search|Work|Cover|Place|Export)|discern|exportWord)$|delete|remove|signOut/i

test('no strange value causes an error in the server, neither at once nor when it is read again', async () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {})
  const odd = [{}, [null], '[null]', true, -1, 9_999_999_999, 1e300, '0000-01-01', '9999-12-31', '9999-12', '9999-12-31 23:59:59']
  const long = '甲'.repeat(20_000)
  const asked =
    'time day queryTime queryMonth queryYear reviewTime startTime endTime fromDay toDay since limit pageNum pageSize ids name typeName'.split(
      ' ',
    )
  const { token, id: user } = t.account()
  const ids = t.fill(user, '甲')
  const events = [{ startTime: '2026-03-14 08:00:00', rrule: 'FREQ=DAILY' }]
  await t.call('updateLink', { url: 'a.cn', calendarEvents: { kind: 'link', events } }, { token })
  const served = Object.entries(operations).flatMap(([name, operation]) => {
    const kind = t.house.kinds.find(({ kind }) => kind === operation.kind)
    return kind && operation.writes !== 'in steps' && !HAS_OWN_TESTS.test(operation.end)
      ? [{ name: name as OperationName, operation, kind }]
      : []
  })
  const broken = new Set<string>()
  async function send(name: OperationName, data: object, what: string) {
    await t.call(name, data, { token })
    if (errors.mock.calls.length) broken.add(`${name} ${what}: ${errors.mock.calls[0]![1]}`)
    errors.mockClear()
  }
  for (const { name, operation } of served)
    if (operation.verb === 'POST') for (const row of [null, 1, []]) await send(name, [row], `[${row}]`)
  for (const value of [...odd, long]) {
    const what = JSON.stringify(value).slice(0, 30)
    for (const { name, kind } of served.filter(({ operation }) => operation.writes && /update|edit/i.test(operation.end)))
      for (const field of Object.keys(kind.fields)) await send(name, { id: ids.get(kind.kind), [field]: value }, `${field} ${what}`)
    // An address can't be as long as a stored text.
    const question = value === long ? long.slice(0, 300) : value
    for (const { name, kind } of served)
      for (const given of [question, '2026-03-14'])
        await send(
          name,
          { id: ids.get(kind.kind), queryType: 1, ...Object.fromEntries(asked.map((field) => [field, given])) },
          `${what} ${given === question ? 'asked' : 'stored'}`,
        )
  }
  errors.mockRestore()
  expect([...broken]).toEqual([])
}, 300_000)
