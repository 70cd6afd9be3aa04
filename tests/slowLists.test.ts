import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { fillDemo } from '../server/demo'
import { name as table, sql } from '../server/store'
import { screen, useJourney } from './journey'
import { slowNetwork } from './slowNetwork'
import { swipe } from './touch'

/** A Tuesday in the middle of a month. */
const BEGIN = Date.parse('2026-03-17T10:00:00+08:00')
const start = Date.now()
const clock = () => new Date(BEGIN + Date.now() - start)
const journey = useJourney({ clock })

interface List {
  path: string
  /** The record whose id is in the address. */
  of?: [kind: string, name: string]
  tab?: string
  /**
   * Three rows, which are tapped one after the other. By default, the second one is tapped once more, which undoes the first tap.
   */
  rows: [string, string, string]
  taps?: number[]
  /** What is tapped in a row. By default, this is its tick or switch. */
  target?: (list: Locator, row: string) => Locator
  /** A changed row disappears from the list. */
  leaves?: boolean
}
const byButton = (name?: string) => (list: Locator, row: string) =>
  name ? list.getByRole('article').filter({ hasText: row }).getByRole('button', { name }) : list.getByRole('button', { name: row })
/** For ticks that ask before they are undone, or that don't show at once. */
const ONCE = [0, 1, 2]
const lists: List[] = [
  {
    path: 'billReimbursement/billReimbursement',
    rows: ['项目组加班晚餐', '拜访客户打车', '线上课程'],
    target: (list, row) => list.getByRole('main').first().getByRole('article').filter({ hasText: row }).getByRole('checkbox'),
    leaves: true,
  },
  { path: 'me/meFunction', rows: ['目标', '日记', '心情'] },
  { path: 'tarbar/showFuncViewDay', rows: ['目标', '纪念日', '习惯'] },
  { path: 'nav/matter', tab: '四象限', rows: ['取快递', '约牙医洗牙', '整理手机相册'], leaves: true },
  { path: 'nav/matter', rows: ['写初稿', '写季度总结', '读书一小时'] },
  { path: 'nav/view', rows: ['晨跑 5 公里', '每天背二十个单词', '开学'] },
  {
    path: 'nav/view',
    tab: '周',
    rows: ['续签租房合同', '给妈妈买生日礼物', '交季度总结'],
    target: (list, row) => list.getByRole('region').getByRole('button', { name: row }),
    leaves: true,
  },
  { path: 'studyPlan/listStudyPlan', rows: ['背 50 个单词', '复习作文模板', '精读教材一节'], taps: ONCE },
  { path: 'tarbar/matterHistory', rows: ['修好漏水的水龙头', '提交报销单', '体检'], leaves: true },
  { path: 'travel/tripPlan', of: ['travel', '风花雪月 · 滇西五日'], tab: '物品清单', rows: ['冲锋衣', '防晒霜', '相机'] },
  { path: 'habit/countDetail', of: ['habit', '吃水果'], rows: ['3月16日', '3月13日', '3月10日'], target: byButton(), taps: ONCE },
  { path: 'habit/listHabit', rows: ['喝水', '浇花', '背单词'], taps: ONCE },
  { path: 'space/listSpace', rows: ['纯牛奶', '全麦吐司', '东北大米'], target: byButton('增加') },
  {
    path: 'saveMoney/saveMoneyBookDetail',
    of: ['savePlan', '52周旅行基金'],
    rows: ['第5周', '第6周', '第7周'],
    target: byButton(),
    taps: ONCE,
  },
  {
    path: 'countdownDay/archiveCountdownDay',
    rows: ['恋爱纪念日', '妈妈的生日', '去看海'],
    target: byButton('恢复'),
    taps: [0, 2],
    leaves: true,
  },
]

/** What the target of a row shows: a number, or whether it is done. It is empty once the row has disappeared from the list. */
const says = (target: Locator) =>
  target.evaluateAll(([shown]) => {
    const count = shown?.closest('[aria-label=库存]')?.textContent
    const mark = shown?.getAttribute('aria-checked') ?? shown?.getAttribute('aria-pressed')
    return count ? Number(count) : shown && (mark === 'true' || !!shown.querySelector('[aria-label=已完成], [aria-label=已达标]'))
  })

/** The middle of the element, if it is visible, and whether it has been tapped since. */
function aimAt(element: Element) {
  const { x, y, width, height } = element.getBoundingClientRect()
  const aim = { x: x + width / 2, y: y + height / 2, isHit: false }
  element.addEventListener('click', () => (aim.isHit = true), { capture: true, once: true })
  return element.contains(document.elementFromPoint(aim.x, aim.y)) ? aim : null
}

test('if several rows of a list are tapped quickly, the result is what the user has seen', async () => {
  const { house } = journey
  const { id: user, token } = await journey.signedIn()
  await fillDemo(house, user)
  house.store.run(sql`UPDATE "event" SET "status" = 1 WHERE "userId" = ${user}`)
  await journey.call('updateEvent', { eventName: '开学', time: '2026-03-17' }, { token })
  const context = async () => {
    const page = await journey.secondPhone({ id: user, token })
    await page.clock.install({ time: clock() })
    return page
  }
  const only = process.env.ONLY ?? ''
  const seed = Number(process.env.SEED ?? 3)
  const left = lists.filter(({ path }) => path.includes(only)).values()
  const faults: string[] = []

  async function tryOne(page: Page, { path, of, tab, rows, taps = [0, 1, 2, 1], target, leaves }: List) {
    const id =
      of && house.store.all<{ id: number }>(sql`SELECT "id" FROM ${table(of[0])} WHERE "userId" = ${user} AND "name" = ${of[1]}`)[0]!.id
    async function open() {
      await page.goto(`/pages/${path}${id ? `?id=${id}` : ''}`)
      const list = screen(page, path)
      if (tab) await list.getByRole('tab', { name: tab, exact: true }).tap()
      return rows.map((name) => target?.(list, name) ?? list.getByRole('checkbox', { name }).or(list.getByRole('switch', { name })).first())
    }
    const shown = () => Promise.all(targets.map(says))
    let targets = await open()
    await targets[1]!.waitFor()
    await page.waitForLoadState('networkidle')
    const before = await shown()
    const wanted = [...before]
    const isAsWanted = (is: unknown, i: number) => is === wanted[i] || (!!leaves && is === undefined && wanted[i] !== before[i])
    const settle = (timeout: number) =>
      expect
        .poll(async () => (await shown()).every(isAsWanted), { timeout })
        .toBe(true)
        .catch(() => {})
    const told = await page.evaluateHandle(() => {
      const told: string[] = []
      const listen = () => told.push(document.querySelector('.toast')?.textContent ?? '')
      new MutationObserver(listen).observe(document.body, { subtree: true, childList: true, characterData: true })
      return told
    })
    /** Touches the screen like a finger. On a busy machine, the row may have moved away before it is tapped. */
    async function tap(i: number) {
      const aim = await targets[i]!.evaluateHandle(aimAt, null, { timeout: 3000 }).catch(() => undefined)
      const place = await aim?.jsonValue()
      if (!place) return false
      await page.touchscreen.tap(place.x, place.y)
      await page.waitForTimeout(300)
      return aim!.evaluate((aim) => !!aim?.isHit)
    }

    const net = await slowNetwork(page, { seed, lost: 0.1, untilTold: 0.1 })
    for (const i of taps) {
      const was = wanted[i]
      if (await tap(i)) wanted[i] = typeof was === 'number' ? was + 1 : !was
    }
    await net.quiet()
    await settle(1000)
    // After a message that a tap has failed, the user looks again, and taps whatever is still wrong.
    for (let turn = 0; turn < 3 && (await told.jsonValue()).some((text) => text.includes('失败')); turn++) {
      const left = (await shown()).flatMap((is, i) => (isAsWanted(is, i) ? [] : [i]))
      if (!left.length) break
      for (const i of left) await tap(i)
      await net.quiet()
      await settle(1000)
    }
    await net.end()
    targets = await open()
    await settle(10_000)
    const is = await shown()
    if (!is.every(isAsWanted)) return `${rows.join()} were ${before.join()}, should be ${wanted.join()} and are ${is.join()}`
  }
  await Promise.all(
    Array.from({ length: 4 }, async () => {
      const page = await context()
      for (const list of left) {
        const fault = await tryOne(page, list).catch((error: Error) => error.message)
        if (fault) faults.push(`${list.path}: ${fault}`)
      }
    }),
  )
  expect(faults).toEqual([])
}, 300_000)

test('a row that is dragged while an earlier order is being saved stays where it is dropped', async () => {
  const { page, id } = await journey.signedIn()
  await fillDemo(journey.house, id)
  for (const [path, order] of Object.entries({ 'memo/listMemoClassList': '工作 读书 家里', 'habit/count': '吃水果 浇花 喝水' })) {
    await page.goto(`/pages/${path}`)
    const rows = screen(page, path).locator('.drag-list li')
    const names = async () => (await rows.allInnerTexts()).map((text) => text.trim().split(/\s/)[0]).join(' ')
    await rows.nth(2).waitFor()
    const net = await slowNetwork(page)
    for (const [place, y] of [
      [0, 100],
      [2, -100],
    ] as const)
      await swipe(rows.nth(place).locator('.drag-handle'), { y, hold: 350, rest: 250 })
    await net.quiet()
    await net.end()
    await page.reload()
    await expect.poll(names, { message: path }).toBe(order)
  }
})

test('while a deleted row leaves, a tap that was meant for the next one hits no other record', async () => {
  const { page, id } = await journey.signedIn()
  await fillDemo(journey.house, id)
  for (const path of ['weight/calendarWeight', 'recipe/listClass']) {
    await page.goto(`/pages/${path}`)
    const more = screen(page, path).getByRole('button', { name: /^更多/ })
    await more.nth(1).tap()
    await page.getByRole('dialog').getByRole('button', { name: '删除' }).tap()
    const confirm = page.getByRole('alertdialog').getByRole('button').last()
    await confirm.waitFor()
    await page.waitForLoadState('networkidle')
    /** Whether a tap where the second or third button was would hit a button at the moment when the second row leaves. */
    const hits = more.evaluateAll((buttons) => {
      const places = buttons.slice(1, 3).map((button) => button.getBoundingClientRect())
      const isHit = ({ x, y }: DOMRect) => !!document.elementFromPoint(x + 9, y + 9)?.closest('button')
      return new Promise((done) => {
        const look = () => buttons[1]!.isConnected || queueMicrotask(() => done(places.map(isHit)))
        new MutationObserver(look).observe(document.body, { childList: true, subtree: true })
      })
    })
    const net = await slowNetwork(page)
    await confirm.tap()
    expect(await hits, path).toEqual([false, false])
    await net.end()
    await more.nth(1).tap()
    await page.getByRole('dialog').getByRole('button', { name: '删除' }).waitFor()
  }
})
