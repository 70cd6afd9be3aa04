import { expect, onTestFinished, test } from 'vitest'
import { type GridRow, weekRangeOf } from '../../../model/books/score'
import { type OperationName, operations } from '../../../model/operations'
import { GONE } from '../../../model/refusal'
import { name, sql } from '../../store'
import { openTestHouse } from '../../testHouse'
import { undone } from '../../testRequests'

/**
 * A parent's activity with a task worth 5 points and a prize for 5. The child has joined and has one mark, and so has its
 * sibling.
 */
async function family() {
  const t = await openTestHouse()
  onTestFinished(() => t.close())
  function member(name?: string) {
    const { id, token } = t.account(name)
    const ask = (operation: OperationName, data: object = {}) =>
      t.call(operation, data, { token, id: operations[operation].withId ? (data as { id: number }).id : undefined })
    const get = async (operation: OperationName, data?: object) => (await ask(operation, data)).data
    return { id, ask, get }
  }
  const [parent, child, stranger] = [member(), member('朵朵'), member()]
  const task = await parent.get('updateLeftScore', { name: '刷牙', score: '05' })
  const prize = await parent.get('updatePointsGoods', { name: '蛋糕', score: 5, num: 2 })
  const eventsId = await parent.get('updateEvents', { name: '暑假', pointsId: task, goodsId: prize })
  const { code } = await parent.get('listEventsAppById', { id: eventsId })
  const join = (who: typeof child) =>
    who.ask('updateLeftPerson', { userId: parent.id, eventsId, shareUserId: who.id, name: 'umy8zi7ga74r' })
  const sibling = await parent.get('updateLeftPerson', { eventsId, name: '乐乐' })
  await child.ask('getEventByCode', { code })
  const personId = (await join(child)).data
  const own = { userId: parent.id, eventsId, personId }
  const mark = (time: string, score: number, more = {}) => parent.ask('updateRecords', { ...own, pointsId: task, time, score, ...more })
  const tick = (await mark('2026-03-14', 5)).data
  await mark('2026-03-14', 5, { personId: sibling })
  const buy = (who = child, more = {}) => who.ask('appExchange', { ...own, goodsId: prize, score: -5, ...more })
  const left = async () => (await parent.get('eventsAppPointsCount', own)).pointsPerson.residueScore
  return { t, member, parent, child, stranger, task, prize, eventsId, code, sibling, personId, own, tick, join, mark, buy, left }
}

test('what the owner, a joined member and a stranger can do with each operation', async () => {
  const { t, parent, child, stranger, task, prize, eventsId, code, sibling, personId, own, tick } = await family()
  const other = { ...own, personId: sibling }
  const week = { queryDay: '2026-03-14' }
  // Who can see or change something of the family with this operation: the owner, the child who has joined, the stranger.
  const table: [OperationName, object, string][] = [
    ['listEventsList', own, 'O'],
    ['listAppJoinList', { userId: child.id }, 'J'],
    ['updateEvents', { id: eventsId, name: '改名' }, 'O'],
    ['updateEvents', { id: eventsId, goodsId: '' }, 'O'],
    ['deleteEvents', { id: eventsId }, 'O'],
    ['getEventByCode', { code }, 'OJS'],
    ['listEventsAppByCheck', own, 'OJ'],
    ['eventsAppChecked', own, 'OJ'],
    ['listEventsAppById', { id: eventsId }, 'O'],
    ['listEventsAppPointsList', { ...own, ...week }, 'OJ'],
    ['listEventsAppPointsList', { ...other, ...week }, 'O'],
    ['eventsAppPointsCount', own, 'OJ'],
    ['eventsAppPointsCount', other, 'O'],
    ['listLeftPersonList', own, 'OJ'],
    ['detailLeftPerson', { id: personId }, 'O'],
    ['updateLeftPerson', { ...own, name: '新人' }, 'O'],
    ['updateLeftPerson', { ...own, id: personId, name: '改名' }, 'O'],
    ['updateLeftPerson', { ...own, name: '混进来', shareUserId: stranger.id }, ''],
    ['appCheckedLeftPerson', { pointsPersonId: personId }, 'OJ'],
    ['appCheckedLeftPerson', { pointsPersonId: sibling }, 'O'],
    ['deleteLeftPerson', { id: personId }, 'O'],
    ['exitLeftPerson', { eventsId, shareUserId: child.id }, 'J'],
    ['listLeftScoreList', own, 'O'],
    ['detailLeftScore', { id: task }, 'O'],
    ['updateLeftScore', { id: task, score: 99 }, 'O'],
    ['deleteLeftScore', { id: task }, 'O'],
    ['sortPoints', [{ id: task }], 'O'],
    ['listLeftScoreAppByEvents', own, 'OJ'],
    ['listPointsGoodsList', own, 'O'],
    ['detailPointsGoods', { id: prize }, 'O'],
    ['updatePointsGoods', { id: prize, score: 1 }, 'O'],
    ['deletePointsGoods', { id: prize }, 'O'],
    ['listPointsGoodsAppByEvents', own, 'OJ'],
    ['updateRecords', { ...own, pointsId: task, time: '2026-03-13', score: 5 }, 'O'],
    ['deleteRecords', { id: tick }, 'O'],
    ['appExchange', { ...own, goodsId: prize, score: -5 }, 'OJ'],
    ['appExchange', { ...other, goodsId: prize, score: -5 }, 'O'],
    ['appExchangeList', { ...own, type: 0 }, 'OJ'],
    ['appExchangeList', { ...other, type: 0 }, 'O'],
  ]
  const all = Object.entries(operations).filter(([, { kind }]) => kind.startsWith('points'))
  expect(new Set(table.map(([operation]) => operation))).toEqual(new Set(all.map(([operation]) => operation)))

  const { store } = t.house
  for (const [operation, data, allowed] of table) {
    let reached = ''
    for (const [role, who] of Object.entries({ O: parent, J: child, S: stranger })) {
      const before = store.written
      const reply = await undone(store, () => who.ask(operation, data))
      if (store.written > before || (reply.code === 200 && [reply.data ?? []].flat().length)) reached += role
    }
    expect(reached, `${operation} ${JSON.stringify(data)}`).toBe(allowed)
  }
  expect(await child.get('listLeftPersonList', own)).toMatchObject([{ id: personId }])
  expect(await child.get('listAppJoinList')).toEqual([{ id: eventsId, userId: parent.id, name: '暑假' }])

  // The child doesn't see the family's other tasks and prizes.
  await parent.get('updateLeftScore', { name: '悄悄话', score: 1 })
  await parent.get('updatePointsGoods', { name: '惊喜', num: 1, score: 1 })
  expect(await child.get('listLeftScoreAppByEvents', own)).toMatchObject([{ id: task }])
  expect(await child.get('listPointsGoodsAppByEvents', own)).toMatchObject([{ id: prize }])

  // An activity of one's own gives no access to another one.
  const mine = await child.get('updateEvents', { name: '我的', pointsId: task, goodsId: `${prize}`, code })
  expect(await child.get('listEventsAppById', { id: mine })).toMatchObject({
    pointsId: '',
    goodsId: '',
    code: expect.not.stringContaining(code),
  })
  expect((await child.ask('updateRecords', { eventsId: mine, personId, pointsId: task, time: '2026-03-13', score: 5 })).msg).toBe(GONE)
})

test('a removed task stays in the weeks that have marks for it, which can be corrected, and is included in their totals', async () => {
  const { parent, task, eventsId, own, mark } = await family()
  const other = await parent.get('updateLeftScore', { name: '整理书桌', score: 2 })
  await parent.ask('updateEvents', { id: eventsId, pointsId: `${task},${other}` })
  await parent.ask('deleteLeftScore', { id: task })
  const week = async (queryDay: string) => {
    const rows: GridRow[] = await parent.get('listEventsAppPointsList', { ...own, queryDay })
    const { total } = await parent.get('eventsAppPointsCount', { ...own, queryDay })
    return [rows.map(({ name, isGone }) => name + (isGone ? '!' : '')).join(), total]
  }
  expect([await week('2026-03-14'), await week('2026-03-21')]).toEqual([
    ['整理书桌,刷牙!', 5],
    ['整理书桌', 0],
  ])
  expect([(await mark('2026-03-14', -5)).code, (await mark('2026-03-13', 5)).msg]).toEqual([200, '任务不在该活动中'])
  expect(await week('2026-03-14')).toEqual(['整理书桌,刷牙!', -5])
})

test('a mark keeps its points when those of the task change, and a new one adds what the task is worth now', async () => {
  const { t, parent, task, mark, left } = await family()
  t.at('2026-03-16 09:30:00')
  await parent.ask('updateLeftScore', { id: task, score: 2 })
  const after = []
  for (const sign of [-1, 1, 1]) {
    await mark('2026-03-14', sign)
    after.push(await left())
  }
  expect(after).toEqual([-5, 5, 5])
  await mark('2026-03-15', 1)
  await mark('2026-03-16', 1)
  expect(await left()).toBe(5 + 2 + 2)
  // The screen still shows the cell as empty. Making the same mark again changes nothing, and the opposite mark is a conflict.
  const stale = await Promise.all([1, -1].map((sign) => mark('2026-03-16', sign, { revision: 0 })))
  expect([stale.map(({ code }) => code), await left()]).toEqual([[200, 409], 5 + 2 + 2])
})

test("invite codes can't be found by guessing, whether from one account or from many", async () => {
  const { t, member, parent, child, stranger, code, join } = await family()
  const tooMany = '尝试次数过多，请稍后再试'
  expect(code).toMatch(/^[2-9A-HJ-NP-Z]{8}$/)
  for (const guess of ['', '%', '________', code.slice(0, 7), `${code}2`, "' OR 1 --", '1', '2', '3', '4'])
    expect(await stranger.ask('getEventByCode', { code: guess })).toMatchObject({ code: 200, data: null })
  expect((await stranger.ask('getEventByCode', { code })).msg).toBe(tooMany)
  expect((await join(stranger)).msg).toBe('请先用识别码搜索活动')
  for (let i = 0; i < 90; i++) expect((await member().ask('getEventByCode', { code: 'AAAAAAAA' })).code).toBe(200)
  expect((await member().ask('getEventByCode', { code })).msg).toBe(tooMany)

  t.at('2026-03-14 09:46:00')
  expect(await stranger.get('getEventByCode', { code: ` ${code.toLowerCase()} ` })).toMatchObject({ name: '暑假' })
  const joins = [await join(stranger), await join(child), await join(parent)]
  expect(joins.map(({ msg }) => msg)).toEqual(['操作成功', '你已加入该活动', '不能加入自己创建的活动'])
})

test('a cell has one mark, and a week across New Year only adds up its own', async () => {
  const { parent, child, task, own, mark, buy } = await family()
  for (const [time, score] of Object.entries({ '2025-12-28': 5, '2025-12-29': 5, '2026-01-01': -5, '2026-01-04': -5, '2026-01-05': 5 }))
    await mark(time, score)
  await mark('2026-01-01', 500)
  await parent.ask('deleteRecords', { id: (await mark('2026-01-02', 5)).data })
  const bought = (await buy()).data
  const refused = [await mark('2026-02-30', 5), await mark('2026-01-02', 0), await parent.ask('deleteRecords', { id: bought })]
  expect(refused.map(({ msg }) => msg)).toEqual(['日期格式不正确', '分数不能为0', '兑换记录不能删除'])

  const week = { ...own, queryDay: '2026-01-04' }
  const [{ pointsRecords }] = (await child.get('listEventsAppPointsList', week)) as [GridRow]
  expect(pointsRecords.map(({ score }) => score)).toEqual([5, null, null, 5, null, null, -5])
  expect(pointsRecords[4]).toEqual({ id: null, time: '2026-01-02', score: null, revision: 0 })
  const balances = { pointsPerson: { residueScore: 15, totalScore: 20, markNum: 6 }, total: 5, award: 10, punishment: -5 }
  expect(await child.get('eventsAppPointsCount', week)).toEqual(balances)

  await parent.ask('deleteLeftScore', { id: task })
  expect(await parent.get('listEventsList')).toMatchObject([{ pointsId: '', personNum: 2 }])
  expect(await child.get('eventsAppPointsCount', week)).toEqual(balances)
  expect((await child.get('appExchangeList', { ...own, type: 0 }))[0]).toMatchObject({ time: '2026-03-14', points: { name: '刷牙' } })
})

test("two exchanges at once can't exceed the balance or the stock, and the buyer can't choose the price", async () => {
  const { parent, child, prize, sibling, mark, buy, left } = await family()
  const told = async (...requests: ReturnType<typeof buy>[]) => (await Promise.all(requests)).map(({ msg }) => msg).sort()
  expect(await told(buy(child, { score: 5 }), buy(child, { score: -1 }))).toEqual(Array(2).fill('所需积分已变化，请刷新'))
  expect(await told(buy(child), buy(parent))).toEqual(['操作成功', '积分不足'])
  expect(await left()).toBe(0)
  await mark('2026-03-13', 5)
  expect(await told(buy(child), buy(parent, { personId: sibling }))).toEqual(['库存不足', '操作成功'])
  expect(await parent.get('listPointsGoodsList')).toMatchObject([{ num: 0 }])
  await parent.ask('deletePointsGoods', { id: prize })
  expect(await told(buy(), buy(child, { personId: 0 }), buy(parent, { personId: 0 }))).toEqual(['奖品已下架', '无权限', '活动里还没有人员'])
})

test('a member who leaves can come back to the same points, but one who was removed needs a new invitation', async () => {
  const { parent, child, stranger: aunt, eventsId, code, sibling, personId, own, join, left } = await family()
  await parent.ask('appCheckedLeftPerson', { pointsPersonId: sibling })
  await child.ask('appCheckedLeftPerson', { pointsPersonId: personId })
  await parent.ask('updateLeftPerson', { id: personId, name: '大宝' })
  expect(await parent.get('listLeftPersonList', own)).toMatchObject([{ checked: 1 }, { checked: 0, name: '大宝', shareUserId: child.id }])

  const empty = await child.get('updateEvents', { name: '自己的' })
  expect(await child.get('listEventsAppByCheck')).toEqual({ id: eventsId, userId: parent.id })
  await child.ask('deleteEvents', { id: empty })
  await child.ask('eventsAppChecked', own)
  await child.ask('exitLeftPerson', own)
  const refused = [await child.ask('listEventsAppByCheck'), await child.ask('eventsAppPointsCount', own), await join(child)]
  expect(refused.map(({ msg }) => msg)).toEqual(['暂无活动', '无权限', '请先用识别码搜索活动'])
  await child.ask('getEventByCode', { code })
  expect([(await join(child)).data, await left()]).toEqual([personId, 5])

  await child.ask('eventsAppChecked', own)
  await child.ask('getEventByCode', { code })
  await parent.ask('deleteLeftPerson', { id: personId })
  expect([await child.get('listEventsAppByCheck'), await child.get('listLeftPersonList', own)]).toEqual([
    { id: eventsId, userId: parent.id },
    [],
  ])
  expect([(await join(child)).msg, await child.get('getEventByCode', { code })]).toEqual(['请先用识别码搜索活动', null])
  const renewed = (await parent.get('listEventsAppById', { id: eventsId })).code
  await parent.ask('deleteLeftPerson', { id: sibling })
  await aunt.ask('getEventByCode', { code: renewed })
  expect((await join(aunt)).msg).toBe('操作成功')
})

test("deleting an account doesn't damage the records of others", async () => {
  const { t, parent, child, stranger: aunt, eventsId, code, personId, own, join, buy, mark, left } = await family()
  await aunt.ask('getEventByCode', { code })
  await join(aunt)
  await aunt.ask('eventsAppChecked', own)
  const hers = await aunt.get('updateEvents', { name: '自己的' })
  await buy()

  await child.ask('deleteUser', { id: child.id })
  expect((await parent.get('listLeftPersonList', own))[1]).toMatchObject({ id: personId, name: '朵朵', shareUserId: null })
  expect(await parent.get('appExchangeList', { ...own, type: 1 })).toMatchObject([{ score: -5, pointsGoods: { name: '蛋糕' } }])
  await mark('2026-03-13', 5)
  expect(await left()).toBe(5)

  await parent.ask('deleteUser', { id: parent.id })
  expect([await aunt.get('listAppJoinList'), await aunt.get('listEventsAppByCheck')]).toEqual([[], { id: hers, userId: aunt.id }])
  const { store } = t.house
  for (const table of store.tablesWith('eventsId'))
    expect(store.all(sql`SELECT * FROM ${name(table)} WHERE "eventsId" = ${eventsId}`), table).toEqual([])
})

test.each([
  ['2026-03-01', '2026.02.23 - 2026.03.01'],
  ['2026-03-31', '2026.03.30 - 2026.04.05'],
  ['2024-02-29', '2024.02.26 - 2024.03.03'],
])('%s is in the week %s', (day, range) => expect(weekRangeOf(day)).toBe(range))
